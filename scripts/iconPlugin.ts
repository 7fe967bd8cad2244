import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

type Icons = Record<string, { body: string } | undefined>
let icons: Icons | undefined
const readIcons = () =>
  (JSON.parse(readFileSync('node_modules/@iconify-json/tabler/icons.json', 'utf8')) as { icons: Icons }).icons

/** The lines of an icon, as one path. */
function pathOf(name: string) {
  const { body } = (icons ??= readIcons())[name] ?? {}
  if (!body) throw new Error(`There is no icon "${name}": see https://tabler.io/icons`)
  // A path that begins with "m" counts from the corner, and not from where the one before it ended.
  return [...body.matchAll(/ d="([^"]+)"/g)]
    .map(([, lines]) => (lines.startsWith('m') ? `M0 0${lines}` : lines))
    .join('')
}

/** Puts the drawing where the code says 'tabler:truck': of the six thousand icons only those named are included. */
export const tablerIcons = (): Plugin => ({
  name: 'tabler-icons',
  enforce: 'pre',
  transform: {
    filter: { code: "'tabler:" },
    handler: (code) => ({
      code: code.replace(/'tabler:([\w-]+)'/g, (_, name: string) => `'${pathOf(name)}'`),
      map: null,
    }),
  },
})
