/** The core-js modules for those parts of the standard library that the app uses and Chrome 87 lacks. */
export const polyfills = [
  'es.array.at',
  'es.array.find-last',
  'es.array.find-last-index',
  'es.array.to-reversed',
  'es.array.to-sorted',
  'es.array.to-spliced',
  'es.array.with',
  'es.object.has-own',
  'es.string.at-alternative',
]

/** Functions that are newer than Chrome 87 and have no polyfill yet. To use one of them, add its module above and remove it here. */
export const missingCalls = {
  randomUUID: 92,
  canParse: 120,
  structuredClone: 98,
  groupBy: 117,
  withResolvers: 119,
  fromAsync: 121,
  toWellFormed: 111,
  isSubsetOf: 122,
  throwIfAborted: 100,
  checkVisibility: 105,
  showPicker: 99,
  showPopover: 114,
  startViewTransition: 111,
}
