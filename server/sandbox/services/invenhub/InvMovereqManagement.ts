import { damagesOf } from '../../bills/damage'
import { requestRow } from '../../bills/requestView'
import { salesAndStock } from '../../bills/salesAndStock'
import { sideRules } from '../../bills/sides'
import { progressOf } from '../../bills/progress'
import { circulate, transferOf } from '../../bills/sources'
import { transferOut, request } from '../../bills/transfer'
import type { Line } from '../../engine/kind'
import { among, fitting, from, inEffect, newestFirst, pageOf, until, usualRules } from '../../engine/list'
import { mustHave } from '../../engine/rights'
import { ownBill, ownBills } from '../../engine/ownership'
import { reviewOf } from '../../engine/review'
import { deleteOf, saveOf } from '../../engine/save'
import { shortages } from '../../engine/shortages'
import { goodsOf, linePage, money, total } from '../../engine/views'
import { stock } from '../../engine/stock'
import { service } from '../../service'
import { applicationScan } from '../../scanJobs/applications'
import { printTemplates } from '../../world/printTemplates'
import { stocks } from '../../world/stocks'

const save = saveOf(request)

export default service(['ShopTools', 'Report'], {
  ...applicationScan({ source: request, targetKind: transferOut, header: transferOf }),
  QueryData(apiRequest) {
    const { input, world } = apiRequest
    const matchingBills = fitting(inEffect(ownBills(apiRequest, request), input), input, {
      ...usualRules(world),
      ...sideRules(world),
      status: among('status'),
      outStatus: (bill, wanted) => among('outStatus')(requestRow(world, bill), wanted),
      businessStatus: (bill, wanted) => among('businessStatus')(requestRow(world, bill), wanted),
      defaultStock: (bill, id) => [bill.outStockId, bill.inStockId].includes(Number(id)),
      billTimeStart: from('billDate'),
      billTimeEnd: until('billDate'),
      checkTimeStart: from('auditTime'),
      checkTimeEnd: until('auditTime'),
      preOutTimeStart: from('preOutDate'),
      preOutTimeEnd: until('preOutDate'),
      modifiedBy: among('createrId'),
      // Whether a transfer can still be made from this request.
      isSource: (bill) =>
        bill.status === 4 && progressOf(world, bill, transferOut).some((row) => row.reqQty > row.outQty),
    })
    return pageOf(newestFirst(matchingBills), input, (bill) => requestRow(world, bill))
  },
  Get: (apiRequest) => requestRow(apiRequest.world, ownBill(apiRequest, request, apiRequest.input.id)),
  Paging(apiRequest) {
    const { input, world } = apiRequest
    const bill = ownBill(apiRequest, request, input.id)
    const progress = progressOf(world, bill, transferOut)
    const amounts = (line: Line) => {
      const payPrice = money(goodsOf(world, line).retailPrice * (line.discount || 1))
      return { payPrice, retailAmount: money(payPrice * line.qty) }
    }
    const show = (line: Line) => ({
      ...goodsOf(world, line),
      ...line,
      ...amounts(line),
      invQty: stock(world).qty(Number(bill.outStockId), line.skuId),
      outQty: progress.find((row) => row.skuId === line.skuId)?.outQty ?? 0,
    })
    const { lines } = bill
    return linePage(world, lines, input, show, {
      qty: total(lines, 'qty'),
      outQty: total(progress, 'outQty'),
      retailAmount: total(lines.map(amounts), 'retailAmount'),
    })
  },

  Create: save,
  Update: save,
  Delete: deleteOf(request),
  CheckStock: ({ input, user, world }) =>
    shortages({ user, world }, request, input.id, {
      stockId: input.outStockId,
      create: input.dtlCreateDtoList,
      update: input.dtlUpdateDtoList,
      remove: input.dtlDeleteDtoList,
    }),
  ...reviewOf(request),

  /** The warehouses that supply a shop (1), or take its returns (2). The first shop supplies the others too. */
  GetReatilStockInfos({ input, world }) {
    const [central] = stocks(world)
    const first = stocks(world).find(({ id }) => id === world.shops[0].stockId)!
    const isSupplied = Number(input.type) === 1 && Number(input.stockId) !== first.id
    return (isSupplied ? [central, first] : [central]).map(({ id, stockName }) => ({ stockId: id, stockName }))
  },
  /** Makes a transfer of what is still open. */
  Circulation({ input, user, world }) {
    mustHave(user, request.pageKey, 'Circulation')
    const { id, billCode } = circulate(world, user, ownBill({ user, world }, request, input.id))
    return { id, billCode }
  },
  DtlJointDefectReq: damagesOf,
  QuerySalesAndInv: salesAndStock,
  Print: () => printTemplates.allocation,
})
