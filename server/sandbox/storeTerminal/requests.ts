import { billsOf } from '../engine/bills'
import { money } from '../engine/views'
import type { Bill, BillKind, Line } from '../engine/kind'
import { demoBill } from '../bills/demo'
import { wholeLists } from '../bills/wholeOrder'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { materialLimit, screens, supplies } from '../world/shopEquipment'
import { deliver, addPastFeedback } from './deliveries'
import { design, listProps, versions } from './designs'

/** The fields that users may write. The app also sends back other fields of the record, which are ignored. */
const header = {
  ouId: 0,
  ouName: '',
  shopId: 0,
  shopName: '',
  shopCode: '',
  customerId: 0,
  customerName: '',
  financeClassId: 0,
  financeClassName: '',
  manualCode: '',
  billTypeId: 1,
  materialType: 0,
  reamrk: '',
  reqConsignee: {},
  receiptDate: '3000-12-31T00:00:00Z',
  openingDate: '3000-12-31T00:00:00Z',
}
/** The progress of the goods: passed, on their way, signed for. */
export const stages = { asked: 0, out: 1, signed: 2 }

const nameOf = (world: World, { skuId }: Pick<Line, 'skuId'>) => catalogue(world).sku(skuId).productName
const valueOf = (skuId: number, code: string) =>
  supplies
    .find((supply) => supply.skuId === skuId)
    ?.basProductPropertyRpcDtos.find((value) => value.propertyId_PropertyCode === code)?.propertyValueName

/** The lines of a shop's other requests, without unsent and rejected ones. */
export const othersLines = (world: World, shopId: unknown, reqId: unknown) =>
  billsOf(world, materialReq)
    .filter(
      (bill) => Number(bill.shopId) === Number(shopId) && bill.id !== Number(reqId) && [1, 2, 4].includes(bill.status),
    )
    .flatMap(({ lines }) => lines)
export const pieces = (lines: Line[]) => lines.reduce((sum, { reqQty }) => sum + Number(reqQty), 0)

function checkLimits(bill: Bill, world: World) {
  const otherRequestLines = othersLines(world, bill.shopId, bill.id)
  for (const line of bill.lines) {
    if (!Number(line.reqQty)) refuse(`${nameOf(world, line)} 的申请数量必填`)
    const ofGoods = ({ skuId }: Line) => skuId === line.skuId
    const ofScreen = (other: Line) => ofGoods(other) && Number(other.screenId) === Number(line.screenId)
    const sameSkuLines = bill.lines.filter(ofGoods)
    const checks = [
      [pieces(sameSkuLines) + pieces(otherRequestLines.filter(ofGoods)), materialLimit(bill.shopId, line.skuId)],
      [pieces(sameSkuLines), Number(valueOf(line.skuId, 'ZDSQSL')) || undefined],
      [
        Number(line.reqQty) + pieces(otherRequestLines.filter(ofScreen)),
        screens.find(({ id }) => id === Number(line.screenId))?.maxReqQty || undefined,
      ],
    ]
    for (const [requestedQty, maxQty] of checks)
      if (maxQty !== undefined && requestedQty! > maxQty)
        refuse(`${nameOf(world, line)} 超出限制 ${requestedQty! - maxQty} 件`)
    if (bill.lines.some((other) => other !== line && ofScreen(other))) refuse(`${nameOf(world, line)} 重复`)
  }
}

const kind = (file: string, prefix: string, more: Partial<BillKind> = {}): BillKind => ({
  file,
  prefix,
  pageKey: file,
  status: 'status',
  header,
  lists: wholeLists,
  whose: ({ shopId, customerId }) => ({ shopId, customerId }),
  writer: ({ shopId }) => ({ shopId }),
  lines: { qty: 'reqQty', batch: 'batchNo', codes: 'codes', fields: { screenId: 0, screenName: '', payPrice: 0 } },
  check(bill) {
    bill.reqConsignee = { ...bill.reqConsignee }
    if (!Number(bill.shopId)) refuse('请选择店铺')
    if (!Number(bill.customerId)) refuse('客户必填')
    const { consignee, consigneePhone, adAreaLevel3, completeAddress } = bill.reqConsignee as Fields
    if (!consignee || !consigneePhone || !adAreaLevel3 || !completeAddress) refuse('收货信息不完整')
  },
  checkLines(bill, world) {
    for (const line of bill.lines) if (!Number(line.reqQty)) refuse(`${nameOf(world, line)} 的申请数量必填`)
  },
  mayReturn: (bill) => bill.stage === stages.signed && refuse('货物已签收，不能反审核'),
  // Passed requests are shipped at once.
  afterStatusChange: (bill, world) => deliver(world, bill),
  ...more,
})

const address = {
  propMatReqId: 0,
  consignee: '李敏',
  consigneePhone: '0571-88880000',
  adAreaLevel1: '浙江省',
  adAreaLevel2: '杭州市',
  adAreaLevel3: '上城区',
  completeAddress: '人民路 1 号',
}
export const ofDemoShop = {
  ouName: '示范零售',
  shopId: 11,
  shopName: '人民路店',
  shopCode: 'S11',
  customerId: 511,
  customerName: '人民路店业主',
  reqConsignee: address,
}
const priced = (world: World, goods: [number, number][]) =>
  goods.map(([skuId, reqQty]) => ({ skuId, reqQty, payPrice: money(catalogue(world).sku(skuId).retailPrice * 0.6) }))

/** In how many parts it was delivered, and the head office's answer to the shop's feedback. */
const demo: [
  status: number,
  daysAgo: number,
  goods: [skuId: number, qty: number][],
  parts?: number,
  checkStatus?: number,
][] = [
  [
    4,
    9,
    [
      [30_006, 2],
      [30_004, 6],
    ],
    1,
    1,
  ],
  [4, 8, [[30_002, 3]], 1, 2],
  [4, 7, [[30_004, 10]], 1, 4],
  [
    4,
    2,
    [
      [30_007, 4],
      [30_003, 2],
    ],
    2,
  ],
  [4, 1, [[30_002, 1]]],
  [1, 1, [[30_005, 1]]],
]

export const materialReq: BillKind = kind('materialReq', 'WL', {
  checkLines: checkLimits,
  isReady: checkLimits,
  demo: (world) =>
    demo.map(([status, daysAgo, goods, parts, checkStatus]) => {
      const header = { ...ofDemoShop, status, materialType: 1, financeClassId: 904, financeClassName: '物料账户' }
      const bill = demoBill(world, materialReq, {
        daysAgo,
        userCode: 'manager',
        header,
        goods: [],
        lines: priced(world, goods),
      })
      if (parts) deliver(world, bill, parts)
      if (checkStatus) addPastFeedback(world, bill, checkStatus)
      return bill
    }),
})
export const propReq: BillKind = kind('stPropApplicationForm', 'DJ')
/** One request in each of its three stages. */
export const decorationReq: BillKind = kind('storeDecorationReqOrder', 'XD', {
  demo: (world) =>
    [1, 2, 3].map((stage) => {
      const header = {
        ...ofDemoShop,
        status: stage === 3 ? 0 : 1,
        checkStatus: stage > 1 ? 1 : 0,
        financeClassId: 903,
        financeClassName: '道具账户',
        submit: { marketingManager: '周涛', consigneePhone: '13800138009', formContent: '' },
      }
      const bill = demoBill(world, decorationReq, { daysAgo: 3 * stage, userCode: 'manager', header, goods: [] })
      if (stage > 1) design(world, bill)
      if (stage === 3) {
        bill.designs[0].status = versions.passed
        listProps(world, bill)
      }
      return bill
    }),
})

export const requestKinds = [materialReq, propReq, decorationReq]
/** A request of any kind that fits the test. */
export function findRequest(world: World, is: (bill: Bill) => boolean) {
  for (const one of requestKinds) {
    const bill = billsOf(world, one).find(is)
    if (bill) return { bill, kind: one }
  }
  return refuse('单据不存在或已被删除')
}
