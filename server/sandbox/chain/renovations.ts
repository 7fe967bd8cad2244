import { billsOf, findBill } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { among, fitting, from, like, newestFirst, until, type Rule } from '../engine/list'
import { take, type Step } from '../engine/review'
import { ownBill, ownBills } from '../engine/own'
import { deleteOf, save } from '../engine/save'
import { demoBill } from '../bills/demo'
import { refuse, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'
import { itemOf } from '../services/basicdata/DataDictionary'
import { checkedBy, mustBeHis, numbered, withoutLines } from './answers'

/*
 * A shop is fitted out in three documents: the application, the plan that head office makes of it, and the acceptance
 * of the finished work. Each is made from the one before, once, when that is in effect.
 */

interface Stage {
  kind: BillKind
  /** The stage before, and the field that names its document. */
  source?: { stage: () => Stage; field: string }
  /** The stage that follows. */
  next?: () => Stage
  /** What the detail calls the document's own fields. */
  header: string
}

const photoOf = (bill: Bill, type: number, group = '') =>
  bill.attachments.some(
    (photo: Fields) => Number(photo.attachmentType) === type && String(photo.fileName).startsWith(group),
  )

function stage(
  name: string,
  prefix: string,
  pageKey: string,
  header: Fields,
  rules: Partial<BillKind>,
  more: Omit<Stage, 'kind' | 'header'>,
): Stage {
  const own: Stage = {
    ...more,
    header: `basShopRenovation${name}`,
    kind: {
      file: `renovation${name}`,
      prefix,
      pageKey,
      status: 'status',
      header: { ...header, remark: '', attachments: [] },
      ...withoutLines,
      whose: (bill, world) => ({ shopId: beginningOf(own, bill, world).shopId }),
      ...rules,
      mayReturn(bill, world) {
        const made = madeFrom(own, bill, world)
        if (made) refuse(`已生成${made.billCode}，不能撤回`)
      },
    },
  }
  return own
}

export const application: Stage = stage(
  'Report',
  'ZX',
  'ShopDecorateApplyForm',
  {
    ouId: 0,
    ouName: '',
    shopId: 0,
    shopName: '',
    billType: 1,
    renovationCause: '',
    renovationCauseName: '',
    positions: [],
    adAreaId: 0,
    adAreaName: '',
    shopAddress: '',
    shopArea: '',
    manager: '',
    phone: '',
    mobile: '',
  },
  {
    check(bill, world) {
      if (!world.shops.some(({ id }) => id === Number(bill.shopId))) refuse('请选择店铺')
    },
    isReady(bill) {
      const isWhole =
        Number(bill.billType) === 1 ||
        bill.positions.some((position: Fields) => String(position.itemName).includes('整店'))
      if (isWhole && !Number(bill.adAreaId)) refuse('请填写行政地区')
      if (!photoOf(bill, 1)) refuse('请上传装修前店铺照片')
    },
    demo: (world) =>
      demo.map(([status, daysAgo, shopId, billType, cause, positions]) => {
        const { shopName } = world.shops.find(({ id }) => id === shopId)!
        return demoBill(world, application.kind, {
          daysAgo,
          by: 'area',
          goods: [],
          header: {
            status,
            ouId: 3,
            ouName: '示范零售',
            shopId,
            shopName,
            billType,
            renovationCauseName: cause,
            positions,
            adAreaId: 330102,
            adAreaName: '浙江省杭州市上城区',
            shopAddress: `${shopName.replace('店', '')} 1 号`,
            shopArea: 120,
            manager: '王强',
            phone: '13800138003',
            attachments: [
              { fileName: '__,__门头.jpg', fileUrl: 'renovation/装修前店铺照片.svg', attachmentType: 1, remark: '' },
            ],
          },
        })
      }),
  },
  { next: () => plan },
)

const demo: [status: number, daysAgo: number, shopId: number, billType: number, cause: string, positions: object[]][] =
  [
    [
      4,
      5,
      12,
      2,
      '设施老化',
      [
        { itemValue: 3, itemName: '橱窗' },
        { itemValue: 4, itemName: '货架区' },
      ],
    ],
    [1, 2, 13, 1, '新店开业', []],
  ]

export const plan: Stage = stage(
  'Plan',
  'FA',
  'ShopDecoratePlanForm',
  { reportId: 0 },
  {},
  { source: { stage: () => application, field: 'reportId' }, next: () => acceptance },
)

export const acceptance: Stage = stage(
  'Acceptance',
  'YS',
  'ShopDecorateAcceptanceForm',
  { planId: 0, startTime: '', shelfTime: '' },
  {
    isReady(bill) {
      if (!photoOf(bill, 1, 'acceptance')) refuse('请上传外立面招牌图片')
      if (!bill.startTime || !bill.shelfTime) refuse('请填写装修日期')
    },
  },
  { source: { stage: () => plan, field: 'planId' } },
)

/** What was made from a document. Once that is voided or ended, another may be. */
const madeFrom = ({ next }: Stage, bill: Pick<Bill, 'id'>, world: World) =>
  next &&
  billsOf(world, next().kind).find(
    (other) => Number(other[next().source!.field]) === bill.id && ![5, 6].includes(other.status),
  )

/** The application with which it began: it says which shop, and what is done there. */
function beginningOf({ source }: Stage, bill: Bill, world: World): Bill {
  if (!source) return bill
  const before = source.stage()
  return beginningOf(before, findBill(world, before.kind, bill[source.field]), world)
}

/** 4: the next document is there already. With an acceptance in effect the renovation has come to its end. */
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
    // As it was sent: the engine keeps copies.
    const fields: Fields = { ...(request.body as Fields), id: known?.id }
    if (own.source) {
      const source = seen(own.source.stage(), request, known?.[own.source.field] ?? fields[own.source.field])
      fields[own.source.field] = source.id
      const other = madeFrom(own.source.stage(), source, world)
      if (source.status !== 4) refuse(`单据${source.billCode}未生效，不能生成`)
      if (other && other !== known) refuse(`单据${source.billCode}已生成${other.billCode}`)
    } else mustBeHis(request, fields.shopId)
    const made = known && madeFrom(own, known, world)
    if (made) refuse(`单据${known.billCode}已生成${made.billCode}，不能修改`)
    const status = known?.status
    // In effect, and nobody builds on it yet: it may be changed, and goes through the review once more.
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
    // Of the cause only its name is told.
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

/** The number of what was made from a document; 0 for nothing. */
export const nextOf =
  (own: Stage): Method =>
  (request) =>
    madeFrom(own, seen(own, request, request.input.id), request.world)?.id ?? 0

/** The steps of its review. A document goes by its number there, called a bill's code. */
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
