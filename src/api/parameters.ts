import { paraCodes, state, type ParameterCode, type Parameters } from '@/store'
import { rowsFrom } from './answer'
import { call } from './call'
import { forgetAtSignIn } from './remember'

interface ParameterScope {
  /** Reads the values of the whole group. */
  isGroupMax?: boolean
  ouId?: number
  shopId?: number
}

interface Parameter {
  paraCode: string
  paraValue: string | number
  isMultialed?: boolean
  multialedList?: { paraValue: string }[]
}

/** A chain that has set none of them has no answer. */
async function ask({ isGroupMax = false, ouId = 0, shopId = 0 }: ParameterScope) {
  // Each release may ask for other codes. What it has stored must be found after the next update, too.
  const about = { isGroupMax, ouId, shopId }
  const options = { lastKnown: about, quiet: true }
  const parameters = rowsFrom<Parameter>(
    await call.post('basicPort', 'BasParaConfig/GetParasByCodes', { ...about, paraCodes }, options),
  )
  // Pages compare strings, and 0 is a value too.
  return parameters.map((item) =>
    typeof item.paraValue === 'number' ? { ...item, paraValue: `${item.paraValue}` } : item,
  )
}

/**
 * The chain's settings by their codes, requested with each call: for rules that must be up to date. With `hasMultialed`, a setting
 * with several values returns a list.
 */
export async function GET_SYSTEM_PARAMS(
  options: ParameterScope & { hasMultialed: true },
): Promise<Record<ParameterCode, string | string[]>>
export async function GET_SYSTEM_PARAMS(options?: ParameterScope): Promise<Parameters>
export async function GET_SYSTEM_PARAMS(options: ParameterScope & { hasMultialed?: boolean } = {}) {
  const found = await ask(options)
  return Object.fromEntries(
    found.map((item) => [
      item.paraCode,
      options.hasMultialed && item.isMultialed
        ? (item.multialedList ?? []).map((value) => value.paraValue)
        : item.paraValue,
    ]),
  )
}

/** Answers by organisation, including those still on their way. Cleared at each sign-in. */
const remembered = new Map<string, Promise<Parameter[]>>()
forgetAtSignIn(remembered)

/** Called after a setting was changed here, so that it applies at once. */
export const forgetSystemParams = () => remembered.clear()

/** The chain's settings by their codes, remembered until the next sign-in. Prefer this function. */
export async function GET_SYSTEM_PARAM(options: ParameterScope = {}): Promise<Parameters> {
  const slot = options.isGroupMax ? 'groupMax' : (options.ouId ?? 0)
  const key = `${slot}/${options.shopId ?? 0}`
  const answer = remembered.get(key) ?? ask(options)
  remembered.set(key, answer)
  // A failed request is repeated next time.
  answer.catch(() => void (remembered.get(key) === answer && remembered.delete(key)))
  const loadedValues = (await answer).map(({ paraCode, paraValue }) => [paraCode, paraValue])
  const cached = Object.entries(state.systemParaCache).map(([code, { paraTypeId, paraValue }]) => [
    code,
    paraTypeId === 2 ? (paraValue as Record<string, unknown>)[slot] : paraValue,
  ])
  return Object.fromEntries([...loadedValues, ...cached].filter(([, value]) => !!value))
}
