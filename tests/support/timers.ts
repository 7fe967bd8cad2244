import { afterAll } from 'vitest'

type Begin = (work: (...given: unknown[]) => void, ...asked: unknown[]) => unknown

const real = { setTimeout, setInterval }
let hasEnded = false
const guarded =
  (begin: Begin): Begin =>
  (work, ...asked) =>
    begin((...given) => hasEnded || work(...given), ...asked)

// Pages that a test leaves open still have timers, and so have modules. None may run once the document has gone.
Object.assign(globalThis, {
  setTimeout: guarded(setTimeout as Begin),
  setInterval: guarded(setInterval as Begin),
})
// This hook is registered first, so it runs last. It restores the real timers, because the test runner needs them.
afterAll(() => {
  hasEnded = true
  Object.assign(globalThis, real)
})
