import { findBill } from '../engine/bills'
import type { Bill } from '../engine/kind'
import { among, fitting, from, like, newestFirst, until, type Rule } from '../engine/list'
import { ownBill, ownBills } from '../engine/own'
import { take, type Step } from '../engine/review'
import { deleteOf, save } from '../engine/save'
import { itemOf } from '../masterData/dataDictionary'
import { refuse, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'
import { checkedBy, mustOwnShop, numbered } from './answers'
import { beginningOf, madeFrom, type Stage } from './renovationStages'

/* The calls for the documents of a renovation. */

/** 4 once the next document exists, or the acceptance has taken effect. */
const progressOf = (own: Stage, bill: Bill, world: World) =>
  madeFrom(own, bill, world) || (!own.next && bill.status === 4) ? 4 : 0

function view(own: Stage, bill: Bill, world: World) {
  const { id, billCode, status, createrId, createdBy, createdTime, auditBy: checker = '' } = bill
  const {
    ouId,
    ouName,
    shopId,
    shopName,
    billType,
    adAreaId,
    adAreaName,
    shopArea,
    shopAddress,
    renovationCauseName,
    positions,
  } = beginningOf(own, bill, world)
  const businessStatus = progressOf(own, bill, world)
  return {
    id,
    billCode,
    status,
    businessStatus,
    businessStatuses: businessStatus,
    createrId,
    createdBy,
    createdTime,
    checker,
    checkNote: bill.checkNote ?? '',
    ouId,
    ouName,
    shopId,
    shopName,
    billType,
    adAreaId,
    adAreaName,
    shopArea,
    shopAddress,
    renovationCauseName,
    renovationPosition: positions.map(({ itemValue, itemName }: Fields) => `${itemValue}:${itemName}`).join(','),
  }
}

const seen = (own: Stage, request: Pick<Request, 'user' | 'world'>, id: unknown) => ownBill(request, own.kind, id)

function saved(own: Stage): Method {
  return (request) => {
    const { world, input } = request
    const known = Number(input.id) ? seen(own, request, input.id) : undefined
    // Plain fields, since the engine clones what it stores.
    const fields: Fields = { ...(request.body as Fields), id: known?.id }
    if (own.source) {
      const source = seen(own.source.stage(), request, known?.[own.source.field] ?? fields[own.source.field])
      fields[own.source.field] = source.id
      const other = madeFrom(own.source.stage(), source, world)
      if (source.status !== 4) refuse(`单据${source.billCode}未生效，不能生成`)
      if (other && other !== known) refuse(`单据${source.billCode}已生成${other.billCode}`)
    } else mustOwnShop(request, fields.shopId)
    const made = known && madeFrom(own, known, world)
    if (made) refuse(`单据${known.billCode}已生成${made.billCode}，不能修改`)
    const status = known?.status
    // A document in effect may be changed until another is made from it. It is then reviewed again.
    if (status === 4 && own.next) known!.status = 0
    try {
      const { id } = save({ ...request, input: fields }, own.kind)
      return view(own, findBill(world, own.kind, id), world)
    } catch (error) {
      if (known) known.status = status
      throw error
    }
  }
}

const rules = {
  ouIds: among('ouId'),
  shopIds: among('shopId'),
  billTypes: among('billType'),
  creatorIds: among('createrId'),
  billCode: like('billCode'),
  statuses: among('status'),
  businessStatuses: among('businessStatus'),
  startTime: from('createdTime'),
  endTime: until('createdTime'),
}

/** The calls for one stage's documents, as its service names them. */
export function documentsOf(own: Stage) {
  const found: Method = (request) => {
    const { input, world } = request
    const rows = ownBills(request, own.kind).map((bill) => view(own, bill, world))
    const isAt = ({ renovationPosition }: Fields, asked: unknown) =>
      [asked].flat().some((value) => `,${renovationPosition}`.includes(`,${String(value)}:`))
    const isWhy: Rule<Fields> = ({ renovationCauseName }, asked) =>
      [asked].flat().some((value) => itemOf('renovateReason', value)?.itemName === renovationCauseName)
    return numbered(
      newestFirst(
        fitting(rows, input, {
          ...rules,
          renovationPositions: isAt,
          renovationCauses: isWhy,
          checkIds: checkedBy(world),
        }),
      ),
      input,
    )
  }
  const detail: Method = (request) => {
    const bill = seen(own, request, request.input.id)
    const { positions, attachments } = bill
    // The answer holds only the cause's name.
    const fields = Object.fromEntries(
      Object.keys(own.kind.header)
        .filter((name) => !['positions', 'attachments', 'renovationCause'].includes(name))
        .map((name) => [name, bill[name] === '' ? null : bill[name]]),
    )
    return {
      [own.header]: { ...view(own, bill, request.world), ...fields },
      basPreShopAttachments: attachments,
      ...(positions && { positions }),
    }
  }
  return { found, detail, saved: saved(own) }
}

/** The id of the document that was made from this one, or 0. */
export const nextOf =
  (own: Stage): Method =>
  (request) =>
    madeFrom(own, seen(own, request, request.input.id), request.world)?.id ?? 0

/** The steps of the review. Requests send the document's id as `billCode`. */
export function reviewsOf(own: Stage) {
  const step =
    (name: Step): Method =>
    (request) =>
      take(name, seen(own, request, request.input.billCode), own.kind, request)
  return {
    send: step('send'),
    antiSend: step('antiSend'),
    audit: step('audit'),
    antiAudit: step('antiAudit'),
    retrieval: step('retrieval'),
    voided: step('voided'),
    stop: step('stop'),
    remove: ((request) => {
      const { id } = seen(own, request, request.input.billCode)
      return deleteOf(own.kind)({ ...request, input: { id } })
    }) as Method,
  }
}
