import { onlineOrders } from '../../server/sandbox/bills/onlineOrder'
import { stockcount } from '../../server/sandbox/bills/stockcount'
import { transferIn } from '../../server/sandbox/bills/transfer'
import { billsOf } from '../../server/sandbox/engine/bills'
import { stock } from '../../server/sandbox/engine/stock'
import type { Clerk } from './clerk'
import { sameAfterMishaps, tap, type Task } from './mishaps'
import { skuOf, times } from './stockClerk'

const reads = (text: RegExp) => () => text.test(document.querySelector('[data-route]:last-of-type')!.textContent!)
const lying = ({ world }: Clerk, ...skuIds: number[]) => skuIds.map((skuId) => stock(world).qty(21, skuId))
const [shirt, otherShirt] = [10001, 10002]

const count = ({ world }: Clerk) => billsOf(world, stockcount).at(-1)!
/** A stocktaking in which only three shirts are found. */
const counts = (type: 1 | 2, scope: RegExp, ...requests: string[]): Task => ({
  route: `pages/inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail?id=0&type=${type}`,
  requests: requests.map((name) => `InvStockcountManagement/${name}`),
  steps: [
    [
      reads(/提交/),
      tap('今天'),
      tap(/^盘点范围/),
      tap(scope),
      tap('保存'),
      // The app may ask whether the new order is one of these. One with lines was counted earlier, so it isn't.
      (who) => who.tap(count(who).lines.length ? /^都不是/ : new RegExp(count(who).billCode), '.sheet button'),
    ],
    [
      reads(/(^|\D)3 件/),
      tap('新建分区'),
      (who) => who.type('A', '.sheet input'),
      tap('确定', '.sheet button'),
      tap('扫描'),
      (who) => who.scan(...times(3, skuOf(who, shirt).barcode)),
      tap(/^确定（/),
    ],
    [(who) => count(who).lines.some(({ firstQty }) => firstQty), tap('提交'), tap(/^追加/), tap('确定')],
    [(who) => count(who).firstCheckStatus === 4, tap('继续'), tap('送审'), tap('审核')],
  ],
  result: (who) => ({ lying: lying(who, shirt, otherShirt), lines: count(who).lines.length }),
})
sameAfterMishaps('a count of all goods', counts(1, /^全部商品/, 'Create', 'AppAddAllSkuUpdate'))
sameAfterMishaps('a shelf, by zones', counts(2, /^实盘商品/, 'AppAddAllSkuUpdate', 'AppUpdate', 'Send', 'Audit'))

const arriving = ({ world }: Clerk) => billsOf(world, transferIn).find(({ manualCode }) => manualCode === 'SG1009')!
sameAfterMishaps('a handheld receives a piece', {
  route: 'pages/inv/inboundScanning/transferStockInScan/transferStockInScanList',
  requests: ['InvMoveInoutManagement/CreateByScan'],
  steps: [
    [(who) => who.sees('.scan-job-head'), (who) => who.tap(new RegExp(arriving(who).billCode), '.bill-card')],
    [
      reads(/(^|\D)1 \/ \d/),
      tap('开始扫描'),
      (who) => who.scan(skuOf(who, arriving(who).lines[0].skuId).barcode),
      tap('完成'),
    ],
    [(who) => arriving(who).inBillStatus, tap('扫描完成'), tap('提交')],
  ],
  result: (who) => ({ lying: lying(who, arriving(who).lines[0].skuId) }),
})

const ordered = ({ world }: Clerk) =>
  onlineOrders(world).find(({ deliveryStockId, platformId }) => deliveryStockId === 21 && platformId === 4)!
sameAfterMishaps('an online order is sent', {
  route: 'pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewList',
  requests: [
    'OmsSoManagement/RefAndAcc',
    'OmsDnOmniManagement/GetCourierNumber',
    'OmsDnOmniCheckManagement/UpdateReviewSingleCount',
    'OmsDnOmniManagement/Deliver',
  ],
  steps: [
    [
      reads(/接单/),
      (who) => who.goTo(`pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewModify?id=${ordered(who).id}`),
    ],
    [(who) => ordered(who).waybillCode, tap('接单'), tap(/^物流公司/), tap('迅达物流'), tap('获取面单')],
    [
      (who) => ordered(who).lines.every(({ qty, checkQty }) => qty === checkQty),
      tap('复核'),
      (who) => who.scan(skuOf(who, ordered(who).lines[0].skuId).barcode),
    ],
    [(who) => ordered(who).isShipped, tap('复核完成'), tap('完成', '.sheet button'), tap('发货', '.page-foot .btn')],
  ],
  result: (who) => ({ lying: lying(who, ordered(who).lines[0].skuId) }),
})
