// What the app uses of the standard library and Chrome 87 lacks. Both pages load this before everything else.

function positionOf({ length }: ArrayLike<unknown>, index: number) {
  const whole = Math.trunc(index) || 0
  return whole < 0 ? length + whole : whole
}

type Test = (value: unknown, index: number, all: unknown[]) => unknown

const methodsOfArrays = {
  at(this: unknown[], index: number) {
    return this[positionOf(this, index)]
  },
  findLastIndex(this: unknown[], test: Test) {
    let index = this.length - 1
    while (index >= 0 && !test(this[index], index, this)) index--
    return index
  },
  findLast(this: unknown[], test: Test) {
    return this[this.findLastIndex(test)]
  },
  toReversed(this: unknown[]) {
    return [...this].reverse()
  },
  toSorted(this: unknown[], compare?: (one: unknown, other: unknown) => number) {
    return [...this].sort(compare)
  },
  toSpliced(this: unknown[], ...change: [number, number, ...unknown[]]) {
    const copy = [...this]
    copy.splice(...change)
    return copy
  },
  with(this: unknown[], index: number, value: unknown) {
    const copy = [...this]
    copy[positionOf(this, index)] = value
    return copy
  },
}

/** Adds what is missing. As with the browser's own functions, a loop through an object's keys doesn't meet them. */
function complete(target: object, functions: Record<string, unknown>) {
  for (const [name, value] of Object.entries(functions))
    if (!(name in target)) Object.defineProperty(target, name, { value, writable: true, configurable: true })
}

complete(Array.prototype, methodsOfArrays)
complete(String.prototype, {
  at(this: string, index: number) {
    return this[positionOf(this, index)]
  },
})
complete(Object, { hasOwn: (object: object, key: PropertyKey) => Object.prototype.hasOwnProperty.call(object, key) })

// Makes this file a module, which tests can import.
export {}
