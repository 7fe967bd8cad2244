// Checks in which direction files import each other, in the app and in the server.
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { dirname, join } from 'node:path/posix'

/** Types may point both ways: nothing is left of them when the program runs. */
const valueImport = /^(?:import|export) (?!type\b)[^'"()]*?from '((?:@\/|\.)[^']*)'/gm

function importsOf(file) {
  return [...readFileSync(file, 'utf8').matchAll(valueImport)]
    .map(([, name]) => (name.startsWith('@/') ? join('src', name.slice(2)) : join(dirname(file), name)))
    .map((path) =>
      [path, `${path}.ts`, join(path, 'index.ts')].find((one) => existsSync(one) && statSync(one).isFile()),
    )
    .filter(Boolean)
}

/** The levels of the sandbox's folders: first what all others are based on, then the subjects, then the calls that answer the app. */
const levels = { world: 0, engine: 1, services: 3 }
function levelOf(file) {
  const [, folder] = /^server\/sandbox\/(\w+)\/.*(?<!\.test)\.ts$/.exec(file) ?? []
  return folder && (levels[folder] ?? 2)
}

/** The files that run for a real chain. They must not depend on the sandbox, which `main.ts` loads only if it is needed. */
const runsForChains = (file) => /^server\/(?!app\b|unreadFields\b)\w+\.ts$/.test(file)
const isDemo = (file) => /^server\/(app\.ts|sandbox\/)/.test(file)

export function importFaults() {
  const faults = []
  const done = new Set()
  function visit(file, path) {
    if (path.includes(file)) {
      const circle = [...path.slice(path.indexOf(file)), file].join(' → ')
      faults.push(
        `${circle}: these files import each other in a circle. Move what they share to a file that imports none of them`,
      )
      return
    }
    if (done.has(file)) return
    for (const imported of importsOf(file)) {
      if (levelOf(imported) > levelOf(file))
        faults.push(
          `${file}: may not import ${imported}: in server/sandbox, services import subjects such as bills, these import engine, and engine imports world`,
        )
      if (runsForChains(file) && isDemo(imported))
        faults.push(`${file}: may not import ${imported}, because a real chain's server must not load the sandbox`)
      visit(imported, [...path, file])
    }
    done.add(file)
  }
  for (const room of ['server', 'src'])
    for (const name of readdirSync(room, { recursive: true }))
      if (/\.(ts|vue)$/.test(name)) visit(join(room, name.replaceAll('\\', '/')), [])
  return faults
}
