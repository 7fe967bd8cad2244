import { Plain, Refusal, refuse, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'
import type { Rule } from '../engine/list'
import type { BillKind } from '../engine/kind'
import { owns } from '../engine/ownership'
import type { Account } from '../world/people'

/** The chain's gateway has its own form of answers, also for refusals. */
const answerAs =
  (asYes: (data: unknown) => object, asNo: (message: string) => object): ((method: Method) => Method) =>
  (method) =>
  async (request) => {
    try {
      return new Plain(asYes((await method(request)) ?? null))
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      return new Plain(asNo(error.message))
    }
  }

const yes = (data: unknown) => ({ code: 200, httpStatus: 'OK', message: '', data })
export const asked = answerAs(yes, (message) => ({ code: 400, httpStatus: 'BAD_REQUEST', message, data: null }))
/** Steps of a review report a refusal in a successful answer. */
export const reviewed = answerAs(
  () => yes({ isError: false, message: '' }),
  (message) => yes({ isError: true, message }),
)

/** Filters by the users who have reviewed a bill. */
export const checkedBy =
  (world: World): Rule<Fields> =>
  ({ checker }, reviewerIds) =>
    world.accounts.some(
      ({ userId, userName }) => userName === checker && [reviewerIds].flat().map(Number).includes(userId),
    )

/** A page of rows, by its number. */
export function numbered<Row>(rows: Row[], { pageRequest }: Request['input']) {
  const { page = 1, size = 10 } = pageRequest ?? {}
  return { total: rows.length, data: rows.slice((page - 1) * size, page * size) }
}

/** Users who work in shops see their own shops and apply only for these; the head office does so for all. */
export function mustOwnShop(request: Pick<Request, 'user' | 'world'>, shopId: unknown) {
  if (!owns(request, { shopId })) refuse('只能处理自己店铺的单据')
}

/** Users who work in shops apply only for their own organisation. */
export function mustBeOwnOu({ platformType, ouId: ownOuId }: Account, ouId: unknown) {
  if (platformType === 2 && Number(ouId) !== ownOuId) refuse('只能为自己的组织申请')
}

/** For the chain's documents, which are bills without goods. */
export const withoutLines = {
  lines: { qty: 'qty', batch: 'batchNo', codes: 'codes', fields: {} },
  lists: { create: 'none', update: 'none', remove: 'none' },
  mayBeEmpty: () => true,
}

/** For records that belong to no shop yet. Users who work in shops find only those that they have written. */
export const ofWriter: BillKind['whose'] = ({ createrId }) => ({ writerId: createrId })
