import { defineConfig } from 'vitest/config'
import { SecondTries } from './secondTries.ts'

/** A user's roads in a real browser, against the built app. */
export default defineConfig({
  test: {
    include: ['tests/journeys/**/*.test.ts'],
    execArgv: ['--import', new URL('../support/clock.mjs', import.meta.url).href],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // A busy machine may cut a journey short; a real fault fails each time.
    retry: 2,
    setupFiles: ['tests/journeys/lastLook.ts'],
    // The last look comes before a journey closes its pages.
    sequence: { hooks: 'list' },
    reporters: ['default', new SecondTries()],
    // Each journey has its own server; a few at a time keep the browser's clock honest.
    maxWorkers: 3,
  },
})
