// The journeys of `npm test`, or only those that are named. What has failed is tried once more, with a new chain, a new browser and new
// printers: a busy machine may be too late for a journey, while a real error comes again.
import { relative } from 'node:path'
import { startVitest } from 'vitest/node'
import { noteSecondTries } from '../../scripts/note.mjs'

const run = (...files) => startVitest('test', files, { config: 'tests/journeys/vitest.config.ts', run: true })

let vitest = await run(...process.argv.slice(2))
const { state } = vitest
/** The files with an error outside their tests, such as a rejected promise that nobody awaits. */
const troubled = new Set(state.getUnhandledErrors().map((error) => error.VITEST_TEST_PATH))
const hasPassed = (path) => state.getTestModules([path])[0]?.state() === 'passed' && !troubled.has(path)
// This includes files whose process died during the tests or before they began.
const failed = state.getPaths().filter((path) => !hasPassed(path))
if (failed.length) {
  console.log('\n── journeys that have failed, once more')
  process.exitCode = undefined
  vitest = await run(...failed)
  noteSecondTries(
    failed.flatMap((path) => {
      const [file] = state.getTestModules([path])
      const names = file ? [...file.children.allTests('failed')].map((test) => `: ${test.name}`) : []
      return (names.length ? names : ['']).map((name) => `${relative('', path)}${name}`)
    }),
  )
}
await vitest.exit()
