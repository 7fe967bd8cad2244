// Checks what leads people through the code: the map in ARCHITECTURE.md, and the files that the READMEs name.
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path/posix'

/** Names in backquotes and the targets of links, which may be files or folders. */
const namesIn = (text) => [...text.matchAll(/(?:`|\]\()([\w@.][\w@./-]*)[`)]/g)].map(([, name]) => name)

/** The faults of the map. The head of each column is a folder, and the column must name all folders in it. */
export function mapFaults() {
  const [, map] = readFileSync('ARCHITECTURE.md', 'utf8').split('## The map')
  const [heads, ...rows] = map
    .split('\n## ')[0]
    .match(/^\|.*/gm)
    .map((row) => row.split('|').map(namesIn))
  const faults = []
  for (const [column, [head]] of heads.entries()) {
    if (!head) continue
    const namedFolders = new Set(rows.flatMap((row) => row[column]))
    const folders = readdirSync(head, { withFileTypes: true })
      .filter((entry) => entry.isDirectory())
      .map(({ name }) => name)
      .filter((name) => !heads.flat().includes(`${head}${name}/`))
    for (const name of folders)
      if (!namedFolders.delete(name))
        faults.push(`${head}${name}: name it in the map of ARCHITECTURE.md, in its subject's line or a new one`)
    for (const name of namedFolders)
      faults.push(`ARCHITECTURE.md: the map has ${head}${name}, which is gone: write its new name, or take it out`)
  }
  return faults
}

const isFile = (name) => /\.(ts|vue|mjs|js|css|json|html|md)$/.test(name)

/** The comment at the head of a room's index, which leads newcomers like a README. */
const headOf = (text) => /^\/\*\*[^]*?\*\//.exec(text)?.[0] ?? ''

/**
 * The files that a README, or the head of an index, names but that don't exist. A path may begin at the project's folder,
 * `src`, the sandbox or the README's own folder. Its last part is enough for a file below the README's folder, or below one
 * that the same line names.
 */
export function readmeFaults() {
  const files = ['src', 'server', 'scripts', 'tests'].flatMap((top) =>
    readdirSync(top, { recursive: true }).map((name) => join(top, name.replaceAll('\\', '/'))),
  )
  const faults = []
  const guides = files.filter((file) => /\/(README\.md|index\.ts)$/.test(file))
  for (const readme of ['README.md', 'ARCHITECTURE.md', ...guides]) {
    const home = dirname(readme)
    const find = (name) =>
      [home, '.', 'src', 'server/sandbox']
        .map((folder) => join(folder, name.replace(/^@\//, 'src/')))
        .find((path) => existsSync(path) || existsSync(`${path}.ts`))
    const text = readFileSync(readme, 'utf8')
    for (const line of (readme.endsWith('.ts') ? headOf(text) : text).split('\n')) {
      const names = namesIn(line)
      const paths = names.filter((name) => name.includes('/')).flatMap((name) => find(name) ?? [])
      const folders = [home, ...paths.map((path) => (isFile(path) ? dirname(path) : path))]
      const isNear = (file) => folders.some((folder) => folder === '.' || file.startsWith(join(folder, '/')))
      for (const name of names) {
        if (!isFile(name) && !/^(@|src|pages|server|scripts|tests)\//.test(name)) continue
        if (!find(name) && !files.some((file) => file.endsWith(`/${name}`) && isNear(file)))
          faults.push(`${readme}: ${name} isn't there: write its whole path, or what has taken its place`)
      }
    }
  }
  return faults
}
