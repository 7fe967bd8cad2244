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

/** The same, with what the app remembers asked first. */
export async function GET_SYSTEM_PARAM(codes: string[], options: ParameterScope = {}): Promise<Parameters> {
  const slot = options.isGroupMax ? 'groupMax' : (options.ouId ?? 0)
  const known = codes.map((code) => [code, cached(code, slot)] as const).filter(([, value]) => value !== undefined && value !== null && value !== '')
  const missing = codes.filter((code) => !known.some(([name]) => name === code))
  const fetched = missing.length ? await ask(missing, options) : []
  return Object.fromEntries([...known, ...fetched.map((item) => [item.paraCode, item.paraValue])])
}
