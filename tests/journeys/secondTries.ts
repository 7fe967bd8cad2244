import type { Reporter, TestCase } from 'vitest/node'

/** Lists the journeys that only passed at their second try: on a quiet machine that is an error. */
export class SecondTries implements Reporter {
  private names: string[] = []
  onTestCaseResult(test: TestCase) {
    if (test.diagnostic()?.retryCount && test.ok()) this.names.push(`${test.module.relativeModuleId}: ${test.name}`)
  }
  onTestRunEnd() {
    if (this.names.length) console.log(`\nNeeded a second try:\n  ${this.names.join('\n  ')}`)
  }
}
