// Draws the interface's sprites as PNG files:   node render.mjs [FOLDER]      (needs rsvg-convert, package librsvg2-bin)
// Sprites drawn in white are tinted by the game; those under "named" come out coloured.
import { execFileSync } from 'node:child_process'
import fs from 'node:fs'
import path from 'node:path'

const here = path.dirname(new URL(import.meta.url).pathname)
const table = name =>
  JSON.parse(fs.readFileSync(path.join(here, '../../tables', name + '.json'), 'utf8').replace(/^\s*\/\/.*$/gm, ''))
const { scale, named } = table('sprites')
const colors = table('colors')
const out = process.argv[2] ?? path.join(here, '../../pictures')

function draw(source, target, tint) {
  const svg = fs.readFileSync(path.join(here, 'svg', source + '.svg'), 'utf8')
  const png = path.join(out, target + '.png')
  fs.mkdirSync(path.dirname(png), { recursive: true })
  execFileSync('rsvg-convert', ['--zoom', scale[source.split('/')[0]], '--output', png],
    { input: tint ? svg.replaceAll('#ffffff', colors[tint]) : svg })
}

for (const folder in scale)
  for (const file of fs.readdirSync(path.join(here, 'svg', folder))) {
    const name = `${folder}/${path.basename(file, '.svg')}`
    draw(name, name)
  }
for (const [name, [source, tint]] of Object.entries(named)) draw(source, name, tint)
