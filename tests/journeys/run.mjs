// The journeys of `npm test`. What has failed is tried once more, with a new chain, a new browser and new printers: a busy machine may
// be too late for a journey, while a real error comes again.
import { startVitest } from 'vitest/node'

const run = (...files) => startVitest('test', files, { config: 'tests/journeys/vitest.config.ts', run: true })

let vitest = await run()
/** The files with an error beside their tests, such as a promise that nobody waits for. */
const troubled = new Set(vitest.state.getUnhandledErrors().map((error) => error.VITEST_TEST_PATH))
// A file whose process has died on the way is "pending".
const failed = vitest.state.getTestModules().filter((file) => file.state() !== 'passed' || troubled.has(file.moduleId))
if (failed.length) {
  console.log('\n── journeys that have failed, once more')
  process.exitCode = 0
  vitest = await run(...failed.map((file) => file.moduleId))
  console.log('\nNeeded a second try, which is an error on a quiet machine:')
  for (const file of failed) {
    const names = [...file.children.allTests('failed')].map((test) => `: ${test.name}`)
    for (const name of names.length ? names : ['']) console.log(`  ${file.relativeModuleId}${name}`)
  }
}
await vitest.exit()
