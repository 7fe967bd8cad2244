import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import type { PageDefinition } from '@/platform'

// No type argument, since the tests' cache would otherwise keep an outdated list of files.
const found: Record<string, PageDefinition[]> = import.meta.glob('./pages/**/routes.ts', {
  eager: true,
  import: 'default',
})
const routes = Object.values(found).flatMap((pages) => pages.map(({ route }) => route))
const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter(
  (file) => /\.(ts|vue)$/.test(file) && !/(\.test|\/routes)\.ts$/.test(file),
)

test('every address in the code leads to a page, or is the beginning of such an address', () => {
  const lost = files.flatMap((file) =>
    [...readFileSync(`src/${file}`, 'utf8').matchAll(/['"`]\/?(pages\/[\w-]+\/[\w/-]+)(?=['"`?])/g)]
      .filter(([, address]) => !routes.some((route) => route.startsWith(address)))
      .map(([, address]) => `${file}: ${address}`),
  )
  expect(lost).toEqual([])
})
