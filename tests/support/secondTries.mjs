import { relative } from 'node:path'
import { noteSecondTries } from '../../scripts/note.mjs'

/** Names the tests that have passed only at their second try: Vitest's own list leaves out most of them. */
export default class SecondTries {
  onTestRunEnd(files) {
    const tests = files.flatMap((file) => [...file.children.allTests()]).filter((test) => test.diagnostic()?.flaky)
    if (tests.length) noteSecondTries(tests.map((test) => `${relative('', test.module.moduleId)}: ${test.name}`))
  }
}
