import { shallowRef } from 'vue'

const resets: (() => void)[] = []

/** A value that modules share while one user works. It is reset for the next user of the device. */
export function perUser<Value>(begin: () => Value) {
  const value = shallowRef(begin())
  resets.push(() => (value.value = begin()))
  return value
}
export const resetUserValues = () => resets.forEach((reset) => reset())
