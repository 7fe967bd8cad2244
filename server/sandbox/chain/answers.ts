import { Plain, Refusal, refuse, type Method, type Request } from '../service'
import type { Bill } from '../engine/kind'
import type { Account } from '../world/people'

/** The chain's gateway answers in a form of its own, and its refusals too. */
const answered =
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
export const asked = answered(yes, (message) => ({ code: 400, httpStatus: 'BAD_REQUEST', message, data: null }))
/** The steps of a review say no beside a good code. */
export const reviewed = answered(
  () => yes({ isError: false, message: '' }),
  (message) => yes({ isError: true, message }),
)

/** A page of rows, by its number. */
export function numbered<Row>(rows: Row[], { pageRequest }: Request['input']) {
  const { page = 1, size = 10 } = pageRequest ?? {}
  return { total: rows.length, data: rows.slice((page - 1) * size, page * size) }
}

/** Who works in shops sees and applies for his own; the head office for all. Nobody else has a part in it. */
export const isHis = ({ platformType, shopIds }: Account, shopId: unknown) =>
  platformType === 1 || (platformType === 2 && shopIds.includes(Number(shopId)))

export function mustBeHis(user: Account, shopId: unknown) {
  if (!isHis(user, shopId)) refuse('只能处理自己店铺的单据')
}

/** The same for what is applied for by organisations. */
export function mustBeOfHisOu({ platformType, ouId: own }: Account, ouId: unknown) {
  if (platformType === 2 && Number(ouId) !== own) refuse('只能为自己的组织申请')
}

/** The chain's documents are bills about no goods in stock. */
export const withoutLines = {
  lines: { qty: 'qty', batch: 'batchNo', codes: 'codes', fields: {} },
  lists: { create: 'none', update: 'none', remove: 'none' },
  mayBeEmpty: () => true,
}

/** What belongs to no shop yet: who works in shops finds what he has written himself. */
const isOwn = ({ user }: Pick<Request, 'user'>, bill: Bill) =>
  user.platformType === 1 || (user.platformType === 2 && bill.createrId === user.userId)
export const ownOnly = Object.assign(
  (request: Pick<Request, 'user'>, bill: Bill) => (isOwn(request, bill) ? bill : refuse('单据不存在或已被删除')),
  { isHis: isOwn },
)
