import { readDate, serverTime } from '@/common'
import type { ParameterCode } from '@/api'
import { state } from '@/store'
import { sale } from '../sale/state'
import { salesWith } from '../sale/sale'
import type { ListSetting, ShopSetting, SwitchSetting } from './settings'

interface Parameter {
  paraValue: string | number
  /** Replaces the value between the two dates below. */
  tempPara?: string | number
  effectivestart?: string
  effectiveend?: string
  paraConfigValues?: { paraValue: string }[] | null
  paraTmpconfigValues?: { paraValue: string }[] | null
}

const parameterOf = (code: string) => (state.parameterPreservation as Record<string, Parameter> | null)?.[code]

/** Whether a moment is between two dates, or at one of them. An invalid date leaves its side open. */
export function ISDATEBETWEEN(moment: number, start?: string, end?: string) {
  const from = readDate(start ?? '').getTime()
  const until = readDate(end ?? '').getTime()
  return !(moment < from) && !(moment > until)
}
const isNow = ({ effectivestart, effectiveend }: Parameter) =>
  ISDATEBETWEEN(serverTime().getTime(), effectivestart, effectiveend)

function currentValue(parameter: Parameter) {
  const { tempPara = '', paraValue } = parameter
  return tempPara !== '' && tempPara !== null && isNow(parameter) ? tempPara : paraValue
}

/**
 * The current value of a parameter, as it is stored: the shop's, or else the organisation's, which has some of them,
 * too. "" if the chain hasn't set it. An organisation's "0" may mean that, so it also counts as not set.
 */
export function ReturnParameterValue(code: ShopSetting) {
  const parameter = parameterOf(code)
  const own = (parameter && currentValue(parameter)) ?? ''
  const common = state.organizationParameter?.[code as ParameterCode]
  return own === '' && typeof common === 'string' && common !== '0' ? common : own
}

/** Returned goods are rounded as they were sold. */
const soldWith: Record<string, string> = {
  SD0025: 'roundStyle',
  SD0026: 'interStyle',
  SD0027: 'interDigitMum',
  SD0028: 'roundDigitNum',
}

/** A parameter as a number, 0 where the till knows none. */
export function DigitalTypeParameters(code: ShopSetting): number {
  const { extInfo } = (sale.returnGoodsDatas ?? {}) as { extInfo?: Record<string, unknown> }
  const lent =
    salesWith.termsOfSoldOrder.includes(sale.currentSalesType) && code in soldWith && Number(extInfo?.[soldWith[code]])
  return lent || Number(ReturnParameterValue(code)) || 0
}

/** A parameter as a switch. */
export const ParameterHandle = (code: SwitchSetting) => Number(ReturnParameterValue(code)) === 1

/** The values of a parameter that has several. */
export function ReturnMultipleParameterSelection(code: ListSetting) {
  const parameter = parameterOf(code)
  if (!parameter) return []
  const { paraConfigValues, paraTmpconfigValues } = parameter
  const values = isNow(parameter) && paraTmpconfigValues?.length ? paraTmpconfigValues : paraConfigValues
  return (values ?? []).map(({ paraValue }) => paraValue)
}

/** The organisation's own parameters, which have no temporary value. */
export const organisationNumber = (code: ParameterCode) => Number(state.organizationParameter?.[code]) || 0
