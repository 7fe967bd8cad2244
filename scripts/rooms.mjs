// Checks that each room of src/ uses only the rooms it may: see ARCHITECTURE.md.
import { readdirSync, readFileSync, statSync } from 'node:fs'
import { dirname, join, relative, resolve } from 'node:path/posix'
import { importFaults } from './imports.mjs'
import { indexFaults, layered, layerFault } from './layers.mjs'
import { mapFaults, readmeFaults } from './map.mjs'

const base = { platform: [], common: [], store: ['platform', 'common'], api: ['platform', 'common', 'store'] }
const components = [...Object.keys(base)]
const allowedRooms = { ...base, components }
const src = resolve('src')
const services = readdirSync(src).filter(
  (name) => statSync(join(src, name)).isDirectory() && !(name in allowedRooms) && name !== 'pages' && name !== 'styles',
)

/** The services on which every form, list and upload is built. Of all services, they may only use each other. */
const baseServices = ['changes', 'files', 'select', 'records', 'lists']

function roomOf(file) {
  const [room] = relative(src, file).split('/')
  return room
}

/** The folder of a page's feature: the nearest one above it that has a routes.ts. */
function featureOf(file) {
  for (let folder = dirname(file); folder !== src; folder = dirname(folder)) {
    if (readdirSync(folder).includes('routes.ts')) return relative(src, folder)
  }
  return relative(src, dirname(file))
}

function* files(folder) {
  for (const name of readdirSync(folder)) {
    const path = join(folder, name)
    if (statSync(path).isDirectory()) yield* files(path)
    else if (/\.(ts|vue)$/.test(name)) yield path
  }
}

function resolveImport(from, specifier) {
  if (specifier.startsWith('@/')) return join(src, specifier.slice(2))
  return specifier.startsWith('.') ? resolve(dirname(from), specifier) : undefined
}

/** What other rooms may import from a room: its index, and components that are loaded by themselves. */
const isPublic = (specifier) => {
  const [, room] = specifier.split('/')
  return (room in layered ? /^@\/\w+\/\w+(\/\w+\.vue)?$/ : /^@\/\w+(\/\w+\.vue)?$/).test(specifier)
}

/** `import('@/x')` or `from '@/x'`, and whether only types are taken from there. */
const specifiers = /(?:port (type) \{[^}]*\} )?\b(?:from|import)\s*\(?\s*['"]([^'"]+)['"]/g

/** `stored<Its>('name'`, on one line or on several. */
const declaration = /^[^*\n]*\bstored(?:Family)?(?:<(?:(?!\bstored)[^])*?>)?\(\s*'([^']+)'/gm

/** `new Date()`, and `Date.now()` where a date is made or written. */
const deviceClock = /\bnew Date(?:\(\)|\b(?!\())|\b(?:\w*(?:Date|Text|Time)|GetUTCDateStr|plainDay)\(Date\.now\(\)/

const faults = [...mapFaults(), ...readmeFaults(), ...indexFaults(), ...importFaults()]
/** Which file stores a value, by the value's name. Two values with the same name would overwrite each other. */
const keepers = new Map()
for (const file of files(src)) {
  const room = roomOf(file)
  const isTest = /\.test\.ts$/.test(file)
  const text = readFileSync(file, 'utf8')
  if (/^<style(?![^>]*\bscoped\b)/m.test(text))
    faults.push(
      `${relative('.', file)}: write <style scoped>. Styles that several components need belong in src/styles`,
    )
  if (room.includes('.')) continue // main.ts, App.vue and their like put the house together
  // Whatever such a file exports is known to the whole program: a change there has every file checked again.
  if (!isTest && /^declare module/m.test(text) && !file.endsWith('/keys.ts'))
    faults.push(`${relative('.', file)}: move "declare module" to keys.ts in the same folder`)
  if (file.endsWith('/keys.ts') && /^(?:export )?(?:const|let|function|class|async)\b|^import (?!type\b)/m.test(text))
    faults.push(`${relative('.', file)}: may contain only types: move everything else to another file`)
  if (!isTest && file !== join(src, 'common/clock.ts') && deviceClock.test(text))
    faults.push(
      `${relative('.', file)}: use serverTime() of @/common for the current time, because a device may be a day off`,
    )
  if (!isTest && !['changes', 'components'].includes(room) && /\bdialogs\.discard\b/.test(text))
    faults.push(
      `${relative('.', file)}: use useTyped of @/changes instead of dialogs.discard: it asks before typed values are lost`,
    )
  for (const [, name] of isTest ? [] : text.matchAll(declaration)) {
    const other = keepers.get(name)
    if (other)
      faults.push(
        `${relative('.', file)}: choose another name than "${name}": ${relative('.', other)} stores a value under it`,
      )
    keepers.set(name, file)
  }
  for (const [, type, specifier] of text.matchAll(specifiers)) {
    const path = resolveImport(file, specifier)
    if (!path || !path.startsWith(src)) continue
    const importedRoom = roomOf(path)
    const addFault = (why) => faults.push(`${relative('.', file)}: ${specifier} ${why}`)
    const isOfCustomersPage = !isTest && !type && file.includes('/customerScreen/page/')
    if (isOfCustomersPage && !['customerScreen', 'olderBrowsers'].includes(importedRoom))
      addFault("would load the app's code on the customer's screen, whose page stands alone")
    const notAllowed = `may not be imported in src/${room}: "The rooms" in ARCHITECTURE.md says what may`
    const isGuarded = services.includes(importedRoom) || (importedRoom !== 'pages' && specifier.endsWith('.vue'))
    if (room !== importedRoom && isGuarded && !isPublic(specifier))
      addFault(`is internal to src/${importedRoom}: import only what an index.ts there exports`)
    if (room === importedRoom) {
      if (room === 'pages' && featureOf(file) !== featureOf(path.endsWith('.vue') ? path : `${path}.ts`))
        addFault('belongs to another feature: open its page by the route, or move shared code to a room of src/')
      // Types may come from any layer: they don't exist when the app runs.
      const fault = !isTest && !type && layerFault(room, file, path)
      if (fault) addFault(fault)
    } else if (services.includes(room)) {
      if (importedRoom === 'pages') addFault('belongs to a page, and rooms may not import pages: move it to a room')
      if (
        !isTest &&
        baseServices.includes(room) &&
        services.includes(importedRoom) &&
        !baseServices.includes(importedRoom)
      )
        addFault(notAllowed)
    } else if (room !== 'pages' && !isTest && !allowedRooms[room]?.includes(importedRoom)) addFault(notAllowed)
  }
}
if (faults.length) {
  console.error(faults.join('\n'))
  process.exit(1)
}
console.log(`rooms: no faults (${services.join(', ') || 'no services yet'})`)
