import { ServerError } from '@/api'
import type { Excess, Refusal } from '../kind'

/** Some services say in their answer that they have refused, and why. */
export interface Told {
  isSuccess: boolean
  result?: string
  [list: string]: unknown
}

const lists = ['checkInQtyValidityOutPuts', 'checkReturnQtyValidityOutPuts', 'checkStockOutputs']

export function refusalOf(answer: unknown): Refusal | undefined {
  const { isSuccess, result: text, ...found } = answer as Told
  if (isSuccess) return undefined
  const name = lists.find((list) => (found[list] as Excess | undefined)?.length)
  return { text, rows: name ? (found[name] as Excess) : undefined, isStock: name === 'checkStockOutputs' }
}

/** The number of a bill that was made. */
export function idIn(answer: unknown) {
  const { isSuccess, result, id } = answer as Told
  if (!isSuccess) throw new ServerError(result || '操作失败')
  return Number(id)
}
