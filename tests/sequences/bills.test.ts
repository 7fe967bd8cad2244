import { describe } from 'vitest'
import { otherIn, otherInReq, otherOut, otherOutReq } from '../../server/sandbox/bills/otherGoods'
import { purchaseOrder } from '../../server/sandbox/bills/purchase/kinds'
import { request, transferOut } from '../../server/sandbox/bills/transfer'
import { billsOf } from '../../server/sandbox/engine/bills'
import { hasBatches } from '../../server/sandbox/engine/codes'
import type { BillKind } from '../../server/sandbox/engine/kind'
import { order, saleReturn } from '../../server/sandbox/wholesale/kinds'
import { goods } from '../../server/sandbox/world/goods'
import { deliver } from '../walks/cashier'
import { ifPossible, type Name } from '../walks/hands'
import { Clerk } from './clerk'
import { sameInAnyOrder, type Job, type Step, type Way } from './pairs'
import { answers, inWords, labelOf, skuOf, times } from './stockClerk'

/** A kind of bill, as a clerk of the central warehouse writes it. */
interface Paper {
  kind: BillKind
  page: string
  /** The fields above the goods, each with the wanted choice, and perhaps another possible choice. */
  head: Record<string, [wanted: RegExp, other?: RegExp]>
  /** Only bills that move goods contain batches. */
  movesGoods: boolean
}

const centralWarehouse = 20

/** Chooses in a field above the goods. */
const chooses = (field: string, choice: RegExp) => async (who: Clerk) => {
  await who.tap(new RegExp(`^${field}`), '.cell')
  await who.tap(choice)
}

/** Opens a page on which goods are added to the bill. Some bills must be saved first. */
async function begins(who: Clerk, button: Name) {
  const page = who.place()
  await who.tap(button)
  if (who.place() !== page) return
  await who.tap('保存')
  await who.tap(button)
}

/** Brings pieces to the bill from its scan page. */
const onScanPage = (work: Way) => async (who: Clerk) => {
  await begins(who, '扫描')
  // Pieces that are left from an earlier visit are added to the bill as well.
  await answers(who)
  await work(who)
  await who.tap(/^确定（/)
}

type Codes = (who: Clerk) => string[]
const scans = (codes: Codes) => onScanPage((who) => who.scan(...codes(who)))
const types = (codes: Codes) =>
  onScanPage(async (who) => {
    for (const code of codes(who)) {
      await who.type(code, '.scan-field input')
      await who.tap('确定', '.scan-field button')
    }
  })
const scansInTwoVisits = (codes: Codes) => async (who: Clerk) => {
  const [first, ...others] = codes(who)
  await begins(who, '扫描')
  await answers(who)
  await who.scan(first)
  await who.tap('返回')
  await scans(() => others)(who)
}

/** Enters a quantity in the grid of colours and sizes, which shows what the bill has already. */
const fillsGrid = (skuId: number, qty: number) => async (who: Clerk) => {
  const { productName, colorName, sizeName } = skuOf(who, skuId)
  await begins(who, /^(手工添加|添加商品)$/)
  await who.tap(new RegExp(`^${productName}`), '.add-product')
  await who.type(qty, `.sku-grid input[aria-label="${[colorName, sizeName].filter(Boolean).join(' ')}"]`)
  await who.tap('确定', '.sheet button')
  await who.tap('选好了')
}

/** Adds three pieces, and perhaps two more. */
const plain = (name: string, skuId: number): Record<string, Step>[] => {
  const codes = (count: number) => (who: Clerk) => times(count, skuOf(who, skuId).barcode)
  return [
    {
      [`three ${name}`]: {
        ways: {
          scanned: scans(codes(3)),
          typed: types(codes(3)),
          'as a quantity': onScanPage(async (who) => {
            await who.scan(...codes(1)(who))
            await who.type(3, '.scan-line .stepper input')
          }),
          'in two visits': scansInTwoVisits(codes(3)),
          'in the grid': fillsGrid(skuId, 3),
        },
      },
    },
    {
      [`two more ${name}`]: {
        needs: [`three ${name}`],
        ways: {
          scanned: scans(codes(2)),
          'in its line': (who) => who.type(5, `.line-sku .stepper input[aria-label="${skuOf(who, skuId).barcode}"]`),
          'in the grid': fillsGrid(skuId, 5),
        },
      },
    },
  ]
}

const cream = 10103
const [early, late] = ['20260315', '20260901']

/** Adds pieces of a batch, if the chain has any. */
const inBatch = (qty: number, batchNo: string): Record<string, Step> => ({
  [`${qty} creams of ${batchNo}`]: {
    ways: {
      'by a label with the batch': scans((who) => times(qty, labelOf(who, cream, batchNo))),
      'chosen while scanning': onScanPage(async (who) => {
        await who.scan(...times(qty, skuOf(who, cream).barcode))
        if (!hasBatches(who.world, cream)) return
        await who.tap(/^批次/, '.scan-line-batch')
        await who.type(qty, `.stepper input[aria-label="${batchNo}"]`)
        await who.tap('选好了')
      }),
    },
  },
})

const coats = ({ world }: Clerk) =>
  goods(world)
    .uniqueCodes.filter(({ stockId, inventoryStatus }) => stockId === centralWarehouse && inventoryStatus === 2)
    .slice(0, 2)
    .map(({ productUniqueCode }) => productUniqueCode)

const jobOf = (paper: Paper): Job => {
  const fields = Object.entries(paper.head)
  /** Steps that choose another option, and then the right one again. */
  const changes = fields.flatMap(([field, [wanted, other]]) => {
    if (!other) return []
    const both = async (who: Clerk) => {
      await chooses(field, other)(who)
      await chooses(field, wanted)(who)
    }
    return [[`chooses another ${field}, and this one again`, both]]
  })
  return {
    async begin(chain) {
      const who = await Clerk.begin({ route: `${paper.page}?id=0`, chain, account: 'office' })
      deliver(who.world, centralWarehouse)
      for (const [field, [wanted]] of fields) await ifPossible(chooses(field, wanted)(who))
      return who
    },
    wishes: [
      ...plain('shirts', 10001),
      ...plain('bags', 10098),
      ...(paper.movesGoods ? [inBatch(4, early), inBatch(2, late)] : []),
      {
        'two coats': { ways: { scanned: scans(coats), typed: types(coats), 'in two visits': scansInTwoVisits(coats) } },
      },
    ],
    sure: ['three shirts'],
    detours: {
      ...Object.fromEntries(changes),
      saves: (who) => who.tap('保存'),
      'loads the page anew': (who) => who.reload(),
      'looks at the rest of the header': async (who) => {
        await who.tap('更多')
        await who.tap('更多信息')
        await who.tap('确定')
      },
    },
    async goOn(who) {
      await answers(who)
      while (who.place() !== paper.page && (await ifPossible(who.tap('返回')))) await answers(who)
    },
    async result(who) {
      await ifPossible(who.tap('保存'))
      const lines = (await who.read('.line-sku')).sort().join('; ')
      const [billCode] = await who.read('.bill-head strong')
      await ifPossible(who.tap('送审'))
      await answers(who)
      const bill = billsOf(who.world, paper.kind).find((one) => one.billCode === billCode)
      // Both sequences could fail in the same way. Other chains may lack what the header needs.
      const faults = lines || who.chain.length ? '' : 'no goods were saved'
      return { ...(bill && inWords(who, paper.kind, bill)), lines, faults }
    },
  }
}

const central: [RegExp, RegExp] = [/^中心仓/, /^周转仓/]
const papers: Paper[] = [
  {
    kind: transferOut,
    page: 'pages/inv/transferOutOfStock/transferOutOfStockDetail',
    head: { 调出仓库: central, 调入仓库: [/^人民路店仓/, /^解放路店仓/] },
    movesGoods: true,
  },
  {
    kind: otherOut,
    page: 'pages/inv/otherOuthousingReceipts/otherOuthousingReceiptsDetail',
    head: { 仓库: central },
    movesGoods: true,
  },
  {
    kind: otherIn,
    page: 'pages/inv/otherWarehousingReceipts/otherWarehousingReceiptsDetail',
    head: { 仓库: central },
    movesGoods: true,
  },
  {
    kind: otherOutReq,
    page: 'pages/inv/otherOutOfStockApply/otherOutOfStockApplyDetail',
    head: { 仓库: central },
    movesGoods: false,
  },
  {
    kind: request,
    page: 'pages/inv/applicationForAllocation/applicationForAllocationDetail',
    head: { 调出仓库: central, 调入仓库: [/^人民路店仓/, /^解放路店仓/] },
    movesGoods: false,
  },
  {
    kind: saleReturn,
    page: 'pages/WholesaleApp/salesOrderReturn/salesOrderReturnDetail',
    head: {
      客户: [/^晨光服饰商行/, /^授信连锁/],
      仓库: central,
      退货日期: [/^今天/],
      退货类型: [/^质量问题/],
    },
    movesGoods: false,
  },
  {
    kind: purchaseOrder,
    page: 'pages/supplyChain/purchaseOrder/purchaseOrderDetail/purchaseOrderDetail',
    head: { 供应商: [/^华美制衣/, /^远山织造/], 仓库: central, 部门: [/^商品部/, /^市场部/] },
    movesGoods: false,
  },
  {
    kind: order,
    page: 'pages/WholesaleApp/salesOrderDocuments/salesOrderDocumentsModify',
    head: {
      客户: [/^晨光服饰商行/, /^Pacific Trading/],
      交货日期: [/^今天/],
      销售类型: [/^现货批发/, /^期货批发/],
      仓库: central,
    },
    movesGoods: false,
  },
  {
    kind: otherInReq,
    page: 'pages/inv/otherApplication/otherApplicationDetail',
    head: { 仓库: central },
    movesGoods: false,
  },
]

for (const [at, paper] of papers.entries())
  describe(paper.kind.pageKey, () => sameInAnyOrder(jobOf(paper), [2 * at + 1, 2 * at + 2]))
