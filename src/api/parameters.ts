import { events } from '@/platform'
import { state } from '@/store'
import { call } from './call'

interface ParameterScope {
  /** Asks for the group-wide values. */
  isGroupMax?: boolean
  ouId?: number
  shopId?: number
}

interface Parameter {
  paraCode: string
  paraValue: string
  isMultialed?: boolean
  multialedList?: { paraValue: string }[]
}

export type Parameters = Record<string, string>

const ask = (paraCodes: string[], { isGroupMax = false, ouId = 0, shopId = 0 }: ParameterScope) =>
  call.post<Parameter[]>('basicPort', 'BasParaConfig/GetParasByCodes', { isGroupMax, ouId, shopId, paraCodes }, { lastKnown: true, quiet: true })

/** The chain's coded settings. With `hasMultialed` a setting of several values gives their list. */
export async function GET_SYSTEM_PARAMS(codes: string[], options: ParameterScope & { hasMultialed: true }): Promise<Record<string, string | string[]>>
export async function GET_SYSTEM_PARAMS(codes: string[], options?: ParameterScope): Promise<Parameters>
export async function GET_SYSTEM_PARAMS(codes: string[], options: ParameterScope & { hasMultialed?: boolean } = {}) {
  const found = await ask(codes, options)
  return Object.fromEntries(
    found.map((item) => [
      item.paraCode,
      options.hasMultialed && item.isMultialed ? (item.multialedList ?? []).map((value) => value.paraValue) : item.paraValue,
    ]),
  )
}

function cached(code: string, slot: string | number): unknown {
  const entry = state.systemParaCache[code]
  if (entry?.paraTypeId !== 2) return entry?.paraValue
  return (entry.paraValue as Record<string, unknown>)[slot]
}

/** Answers, and questions on their way, by organisation and code. They serve until somebody signs in. */
const remembered = new Map<string, Promise<string | undefined>>()
events.on('TOKEN_UPDATED', ({ refresh }) => refresh || remembered.clear())

/** The same, with what the app remembers asked first. Where a code is missing, all are asked for in one request. */
export async function GET_SYSTEM_PARAM(codes: string[], options: ParameterScope = {}): Promise<Parameters> {
  const slot = options.isGroupMax ? 'groupMax' : (options.ouId ?? 0)
  const keyOf = (code: string) => `${slot}/${options.shopId ?? 0}/${code}`
  const known = (code: string) => cached(code, slot) as string | undefined | null
  const missing = codes.filter((code) => !known(code) && !remembered.has(keyOf(code)))
  if (missing.length) {
    // In the same words each time: without a network the last answer is found by them.
    const answer = ask(codes, options)
    for (const code of missing) {
      const value = answer.then((found) => found.find((item) => item.paraCode === code)?.paraValue)
      const forget = () => void (remembered.get(keyOf(code)) === value && remembered.delete(keyOf(code)))
      remembered.set(keyOf(code), value)
      // What has no value may get one; what failed is asked for again.
      value.then((text) => text || forget(), forget)
    }
  }
  const values = await Promise.all(codes.map(async (code) => [code, known(code) || (await remembered.get(keyOf(code)))] as const))
  // Where the chain has settled nothing, the defaults of the page hold.
  return Object.fromEntries(values.filter((pair): pair is [string, string] => !!pair[1]))
}
