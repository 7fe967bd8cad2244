import { shallowRef } from 'vue'

const ends: (() => void)[] = []

/** A value that modules share while one user works: the next one on the device finds it as it began. */
export function ofUser<Value>(begin: () => Value) {
  const value = shallowRef(begin())
  ends.push(() => (value.value = begin()))
  return value
}
export const endOfUser = () => ends.forEach((end) => end())
