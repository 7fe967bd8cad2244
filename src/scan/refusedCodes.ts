import type { RefusedCode } from './keys'

/** Each refused code once, as it was refused last. Nobody knows whether it was one piece each time, or several of an article. */
export function refusedCodes(refused: readonly RefusedCode[]) {
  const codes = new Map<string, RefusedCode & { times: number }>()
  for (const entry of refused) {
    const { times = 0, goods } = codes.get(entry.code) ?? {}
    codes.set(entry.code, { ...entry, goods: entry.goods ?? goods, times: times + 1 })
  }
  return [...codes.values()]
}
