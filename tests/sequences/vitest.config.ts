import { fileURLToPath } from 'node:url'
import { normalizePath } from 'vite'
import { defineConfig } from 'vitest/config'
import shared, { withoutStorage } from '../../vitest.config.ts'

const { projects: _, pool: _threads, ...test } = shared.test!

/** Matches the sandbox only, not other paths that contain a folder of this name. */
const folder = normalizePath(fileURLToPath(new URL('../../server/', import.meta.url)))
const server = new RegExp(`^${folder.replace(/\W/g, '\\$&')}`)

/** The real pages in a document, with the sandbox beside them, which Node loads by itself as it does for `npm start`. */
export default defineConfig({
  ...shared,
  test: {
    ...test,
    environment: 'happy-dom',
    include: ['tests/sequences/*.test.ts'],
    execArgv: [...withoutStorage, '--import', 'tsx', '--import', new URL('../support/clock.mjs', import.meta.url).href],
    server: { deps: { external: [server] } },
    retry: 0,
    // Finding the fewest steps takes time.
    testTimeout: 600_000,
    // Hides the console output of the pages and the sandbox.
    silent: true,
  },
})
