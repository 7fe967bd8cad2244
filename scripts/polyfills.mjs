/** What the app uses of the standard library and Chrome 87 lacks: the core-js modules that bring it. */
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

/** Calls younger than Chrome 87 that no polyfill covers yet. To use one, add its module above and remove it here. */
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
