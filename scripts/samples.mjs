// Writes the samples of the rooms' READMEs into files, so that `npm run types` compiles them with everything else.
// What a sample needs stands above it, where readers don't see it: <!-- given: import …; declare const id: number -->
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const folder = '.cache/samples'
const sample = /(?:^<!-- given: ([^]*?) -->\n)?^```(ts|vue)\n([^]*?)^```/gm

rmSync(folder, { recursive: true, force: true })
mkdirSync(folder, { recursive: true })
for (const room of readdirSync('src')) {
  const readme = join('src', room, 'README.md')
  if (!existsSync(readme)) continue
  for (const [index, [, given = '', kind, code]] of [...readFileSync(readme, 'utf8').matchAll(sample)].entries()) {
    const file = join(folder, `${room}${index + 1}.${kind}`)
    // Exported names that only readers use count as used.
    if (kind === 'ts') writeFileSync(file, `${given}\n${code.replace(/^const /gm, 'export const ')}export {}\n`)
    else if (code.startsWith('<script')) writeFileSync(file, code.replace(/^<script.*>\n/, `$&${given}\n`))
    else writeFileSync(file, `<script setup lang="ts">\n${given}\n</script>\n\n<template>\n${code}</template>\n`)
  }
}
