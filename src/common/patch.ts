/**
 * Changes some fields of a record or of a shared state, and returns it. The compiler checks their names and types, which it
 * doesn't for `Object.assign`.
 */
export const patch: <T extends object>(target: T, ...changes: (NoInfer<Partial<T>> | undefined)[]) => T = Object.assign
