import { ServerError } from '@/api'
import type { Excess, Refusal } from '../kind'

/** Some services say in their answer that they have refused, and why. */
export interface ResultAnswer {
  isSuccess: boolean
  result?: string
  [list: string]: unknown
}

const lists = ['checkInQtyValidityOutPuts', 'checkReturnQtyValidityOutPuts', 'checkStockOutputs']

export function refusalOf(answer: unknown): Refusal | undefined {
  const { isSuccess, result: text, ...fields } = answer as ResultAnswer
  if (isSuccess) return undefined
  const name = lists.find((list) => (fields[list] as Excess | undefined)?.length)
  return { text, rows: name ? (fields[name] as Excess) : undefined, isStock: name === 'checkStockOutputs' }
}

/** Throws the refusal of services that send it in a successful answer, with a message but without a bill. */
export function requireAccepted<T>(answer: T): T {
  const reply = answer as Partial<ResultAnswer> | null
  if (reply?.isSuccess === false && reply.result && !reply.id) throw new ServerError(reply.result)
  return answer
}

/** A refusal becomes an error in the back end's words. */
export function done(answer: unknown) {
  const reply = answer as ResultAnswer
  if (!reply?.isSuccess) throw new ServerError(reply?.result || '操作失败')
  return reply
}

/** The id of the bill that was created. */
export const idIn = (answer: unknown) => Number(done(answer).id)
