import { toRaw } from 'vue'

const states = new WeakMap<object, unknown>()

/**
 * Keeps the state of a row's card, such as whether it is open: `const open = rowState(row, () => ref(false))`. A long list
 * unmounts cards that are out of sight, which would reset a `ref` of their own. Each row has one state.
 */
export function rowState<State>(row: object, first: () => State) {
  const key = toRaw(row)
  if (!states.has(key)) states.set(key, first())
  return states.get(key) as State
}
