import { shallowRef } from 'vue'

const ends: (() => void)[] = []

/** A value that modules share while one user works. It is reset for the next user of the device. */
export function ofUser<Value>(begin: () => Value) {
  const value = shallowRef(begin())
  ends.push(() => (value.value = begin()))
  return value
}
export const endOfUser = () => ends.forEach((end) => end())
