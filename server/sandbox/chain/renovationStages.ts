import { demoBill } from '../bills/demo'
import { billsOf, findBill } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { withoutLines } from './answers'

/*
 * A shop is fitted out in three documents: the application, head office's plan for it, and the acceptance of the
 * finished work. Each is made once, when the document before it is in effect.
 */

export interface Stage {
  kind: BillKind
  /** The stage before, and the field that names its document. */
  source?: { stage: () => Stage; field: string }
  /** The stage that follows. */
  next?: () => Stage
  /** The name of the document in the detail's answer. */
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
  neighbours: Omit<Stage, 'kind' | 'header'>,
): Stage {
  const thisStage: Stage = {
    ...neighbours,
    header: `basShopRenovation${name}`,
    kind: {
      file: `renovation${name}`,
      prefix,
      pageKey,
      status: 'status',
      header: { ...header, remark: '', attachments: [] },
      ...withoutLines,
      whose: (bill, world) => ({ shopId: beginningOf(thisStage, bill, world).shopId }),
      ...rules,
      mayReturn(bill, world) {
        const nextDocument = documentMadeFrom(thisStage, bill, world)
        if (nextDocument) refuse(`已生成${nextDocument.billCode}，不能撤回`)
      },
    },
  }
  return thisStage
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
          userCode: 'area',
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

/** The document that was made from this one, unless it was voided or ended. */
export const documentMadeFrom = ({ next }: Stage, bill: Pick<Bill, 'id'>, world: World) =>
  next &&
  billsOf(world, next().kind).find(
    (other) => Number(other[next().source!.field]) === bill.id && ![5, 6].includes(other.status),
  )

/** The first application of the renovation, which names the shop and the work. */
export function beginningOf({ source }: Stage, bill: Bill, world: World): Bill {
  if (!source) return bill
  const stageBefore = source.stage()
  return beginningOf(stageBefore, findBill(world, stageBefore.kind, bill[source.field]), world)
}
