import { findBill } from '../engine/bills'
import type { Bill } from '../engine/kind'
import { among, fitting, from, like, newestFirst, until, type Rule } from '../engine/list'
import { ownBill, ownBills } from '../engine/ownership'
import { take, type Step } from '../engine/review'
import { deleteOf, save } from '../engine/save'
import { itemOf } from '../masterData/dataDictionary'
import { refuse, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'
import { checkedBy, mustOwnShop, numbered } from './answers'
import { beginningOf, documentMadeFrom, type Stage } from './renovationStages'

/* The calls for the documents of a renovation. */

/** 4 once the next document exists, or the acceptance has taken effect. */
const progressOf = (stage: Stage, bill: Bill, world: World) =>
  documentMadeFrom(stage, bill, world) || (!stage.next && bill.status === 4) ? 4 : 0

function view(stage: Stage, bill: Bill, world: World) {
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
  } = beginningOf(stage, bill, world)
  const businessStatus = progressOf(stage, bill, world)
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

const findDocument = (stage: Stage, request: Pick<Request, 'user' | 'world'>, id: unknown) =>
  ownBill(request, stage.kind, id)

function saveDocument(stage: Stage): Method {
  return (request) => {
    const { world, input } = request
    const storedDocument = Number(input.id) ? findDocument(stage, request, input.id) : undefined
    // Plain fields, since the engine clones what it stores.
    const fields: Fields = { ...(request.body as Fields), id: storedDocument?.id }
    if (stage.source) {
      const sourceDocument = findDocument(
        stage.source.stage(),
        request,
        storedDocument?.[stage.source.field] ?? fields[stage.source.field],
      )
      fields[stage.source.field] = sourceDocument.id
      const madeDocument = documentMadeFrom(stage.source.stage(), sourceDocument, world)
      if (sourceDocument.status !== 4) refuse(`单据${sourceDocument.billCode}未生效，不能生成`)
      if (madeDocument && madeDocument !== storedDocument)
        refuse(`单据${sourceDocument.billCode}已生成${madeDocument.billCode}`)
    } else mustOwnShop(request, fields.shopId)
    const nextDocument = storedDocument && documentMadeFrom(stage, storedDocument, world)
    if (nextDocument) refuse(`单据${storedDocument.billCode}已生成${nextDocument.billCode}，不能修改`)
    const statusBefore = storedDocument?.status
    // A document in effect may be changed until another is made from it. It is then reviewed again.
    if (statusBefore === 4 && stage.next) storedDocument!.status = 0
    try {
      const { id } = save({ ...request, input: fields }, stage.kind)
      return view(stage, findBill(world, stage.kind, id), world)
    } catch (error) {
      if (storedDocument) storedDocument.status = statusBefore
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
export function documentCalls(stage: Stage) {
  const found: Method = (request) => {
    const { input, world } = request
    const rows = ownBills(request, stage.kind).map((bill) => view(stage, bill, world))
    const hasPosition = ({ renovationPosition }: Fields, asked: unknown) =>
      [asked].flat().some((value) => `,${renovationPosition}`.includes(`,${String(value)}:`))
    const hasCause: Rule<Fields> = ({ renovationCauseName }, asked) =>
      [asked].flat().some((value) => itemOf('renovateReason', value)?.itemName === renovationCauseName)
    return numbered(
      newestFirst(
        fitting(rows, input, {
          ...rules,
          renovationPositions: hasPosition,
          renovationCauses: hasCause,
          checkIds: checkedBy(world),
        }),
      ),
      input,
    )
  }
  const detail: Method = (request) => {
    const bill = findDocument(stage, request, request.input.id)
    const { positions, attachments } = bill
    // The answer holds only the cause's name.
    const fields = Object.fromEntries(
      Object.keys(stage.kind.header)
        .filter((name) => !['positions', 'attachments', 'renovationCause'].includes(name))
        .map((name) => [name, bill[name] === '' ? null : bill[name]]),
    )
    return {
      [stage.header]: { ...view(stage, bill, request.world), ...fields },
      basPreShopAttachments: attachments,
      ...(positions && { positions }),
    }
  }
  return { found, detail, saved: saveDocument(stage) }
}

/** The id of the document that was made from this one, or 0. */
export const nextOf =
  (stage: Stage): Method =>
  (request) =>
    documentMadeFrom(stage, findDocument(stage, request, request.input.id), request.world)?.id ?? 0

/** The steps of the review. Requests send the document's id as `billCode`. */
export function reviewsOf(stage: Stage) {
  const step =
    (name: Step): Method =>
    (request) =>
      take(name, findDocument(stage, request, request.input.billCode), stage.kind, request)
  return {
    send: step('send'),
    antiSend: step('antiSend'),
    audit: step('audit'),
    antiAudit: step('antiAudit'),
    retrieval: step('retrieval'),
    voided: step('voided'),
    stop: step('stop'),
    remove: ((request) => {
      const { id } = findDocument(stage, request, request.input.billCode)
      return deleteOf(stage.kind)({ ...request, input: { id } })
    }) as Method,
  }
}
