/**
 * Leaves out parts for as long as the rest fails in the same way, first many at once, then one by one. `fails` returns the
 * parts that it used.
 */
export async function fewest<T>(all: T[], fails: (few: T[]) => Promise<T[] | undefined>): Promise<T[]> {
  let few = all
  for (let size = Math.ceil(all.length / 2); size >= 1; size = size === 1 ? 0 : Math.ceil(size / 2)) {
    for (let from = 0; from < few.length;) {
      const fewer = await fails(few.toSpliced(from, size))
      if (fewer) few = fewer
      else from += size
    }
  }
  return few
}
