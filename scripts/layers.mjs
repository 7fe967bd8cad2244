// Rooms that are too big for one index: each of their folders has its own, and stands in a layer.
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { relative, resolve } from 'node:path/posix'

/** The folders in the order of the README's first table: each uses those above it. */
const layersOf = (room) =>
  [
    ...readFileSync(`src/${room}/README.md`, 'utf8')
      .split('\n\n')
      .find((part) => part.startsWith('|'))
      .matchAll(/^\| `(\w+)`/gm),
  ].map(([, folder]) => folder)

export const layered = Object.fromEntries(['bills', 'guider', 'pos', 'reports'].map((room) => [room, layersOf(room)]))

/** The most names that an index may have. With more it can't be read through any more. */
const mostNames = 40

function faultOf(index) {
  const [, head, names] = (existsSync(index) && /^\/\*\*([^]*?)\*\/([^]*)/.exec(readFileSync(index, 'utf8'))) || []
  if (!head)
    return `${index}: begin it with a comment /** … */ of two or three lines: what the folder is for, and where to start reading`
  const count = [...names.matchAll(/\{([^}]*)\}/g)].flatMap(([, list]) => list.split(',').filter((name) => name.trim()))
  return (
    count.length > mostNames &&
    `${index}: exports ${count.length} names, but may have only ${mostNames}: split the folder`
  )
}

export const indexFaults = () =>
  Object.entries(layered).flatMap(([room, layers]) => {
    const folders = readdirSync(`src/${room}`, { withFileTypes: true }).filter((entry) => entry.isDirectory())
    return [
      ...folders
        .filter(({ name }) => !layers.includes(name))
        .map(({ name }) => `src/${room}/${name}: name it in the first table of src/${room}/README.md`),
      ...layers.map((folder) => faultOf(`src/${room}/${folder}/index.ts`)).filter(Boolean),
    ]
  })

/** Why a file may not import another one of its room, or nothing. */
export function layerFault(room, file, imported) {
  const [ownFolder, importedFolder] = [file, imported].map((path) => relative(resolve('src', room), path).split('/')[0])
  const layers = layered[room] ?? []
  return layers.indexOf(importedFolder) > layers.indexOf(ownFolder)
    ? `may not be imported in src/${room}/${ownFolder}, only folders above it in the first table of src/${room}/README.md`
    : undefined
}
