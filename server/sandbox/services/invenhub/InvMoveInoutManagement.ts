import { transferIn, transferOut, request as allocation } from '../../bills/transfer'
import { businessStatus } from '../../bills/transferSides'
import { transferLine, transferRow } from '../../bills/transferView'
import { sideRules } from '../../bills/sides'
import { billWithCode, progressOf, fillFromSource } from '../../bills/progress'
import type { Bill } from '../../engine/kind'
import { among, fitting, from, newestFirst, pageOf, until, usualRules } from '../../engine/list'
import { codesOf } from '../../engine/lines'
import { ownBill, ownBills, ownBillWithCode } from '../../engine/ownership'
import { stock } from '../../engine/stock'
import { reviewOf, take } from '../../engine/review'
import { changeOpen, deleteOf, saveOf } from '../../engine/save'
import { moveSupplies } from '../../smartMachine/refill'
import { forStaff } from '../../smartMachine/staff'
import { shortages } from '../../engine/shortages'
import { goodsOf, linePage } from '../../engine/views'
import { locationsOf } from '../../bills/storageLocations'
import { ofStock } from '../../inventory/requestedStocks'
import { only, paged, refuse, service, type Request } from '../../service'
import { receiving } from '../../scanJobs/transfers'
import { printTemplates } from '../../world/printTemplates'
import { catalogue } from '../../world/catalogue'
import { stocks } from '../../world/stocks'

const { Send, AntiSend, Audit, AntiAudit, Retrieval } = reviewOf(transferOut)
const save = saveOf(transferOut)

/** For the actions that change a bill's quantities. */
const change = (request: Request, edit: (copy: Bill) => void) =>
  void changeOpen(request, transferOut, ownBill(request, transferOut, request.input.id), edit)

export default service(['ShopTools', 'MPOS', 'APP-SmartVendingMachine'], {
  ...receiving,
  /** For the till: the other SKUs of a product in the shop. */
  QuerySkuByProductCodeForRetail: only(ofStock('ShopTools', 'MPOS'), ({ input, world }) => {
    const stockId = Number(input.stockId)
    const skus = catalogue(world).skus.filter((sku) => sku.productCode === input.productCode)
    return {
      dtl: skus.map((sku) => ({
        colorId: sku.colorName,
        color: sku.colorName,
        sizeName: sku.sizeName,
        qty: stock(world).qty(stockId, sku.skuId),
        locationName: locationsOf(world, sku.skuId, stockId)
          .map(({ locationName }) => locationName)
          .join(','),
      })),
    }
  }),
  ConfirmWithdrawalWarehouse: forStaff(moveSupplies),
  QueryMoveInoutData(request) {
    const { input, world } = request
    const bills = ownBills(request, transferOut).filter(
      (bill) => (!input.isInType || typeof bill.inBillStatus === 'number') && (!input.isReplenish || bill.isReplenish),
    )
    const matchingBills = fitting(bills, input, {
      ...usualRules(world),
      ...sideRules(world),
      status: among(input.isInType ? 'inBillStatus' : 'outBillStatus'),
      businessStatus: (bill, wanted) => [wanted].flat().map(Number).includes(businessStatus(bill)),
      outDateStart: from('outdate'),
      outDateEnd: until('outdate'),
      inDateStart: from('indate'),
      inDateEnd: until('indate'),
      outCheckTimeStart: from('auditTime'),
      outCheckTimeEnd: until('auditTime'),
      inCheckTimeStart: from('auditTime'),
      inCheckTimeEnd: until('auditTime'),
      sBillNo: among('sBillNo'),
    })
    return { pagedResultDtoList: pageOf(newestFirst(matchingBills), input, (bill) => transferRow(world, bill)) }
  },
  GetResult: (request) => transferRow(request.world, ownBill(request, transferOut, request.input.id)),
  GetDtlResult(request) {
    const { input, world } = request
    const bill = ownBill(request, transferOut, input.id)
    const { outQty, outAmount, inQty, inAmount } = transferRow(world, bill)
    return linePage(world, bill.lines, input, (line) => transferLine(world, bill, line), {
      outQty,
      outAmount,
      inQty,
      inAmount,
    })
  },
  UniqueDtl(request) {
    const { input, world } = request
    const { lines: lineRules } = input.isMoveIn ? transferIn : transferOut
    const bill = ownBill(request, transferOut, input.id)
    const matchingLines = bill.lines.filter((line) => Object.values(goodsOf(world, line)).includes(input.productOrSku))
    return paged(
      matchingLines.flatMap((line) => codesOf(line, lineRules)).map(({ productUniqueCode }) => ({ productUniqueCode })),
      input,
    )
  },
  GetMoveType({ input, world }) {
    const types = [input.outStock, input.inStock].map(
      (id) => stocks(world).find((stock) => stock.id === Number(id))?.stockTypeId ?? 0,
    )
    return types[0] ? (types[1] ? 2 : 4) : types[1] ? 3 : 1
  },

  MoveInoutCreate: save,
  Update: save,
  Delete: deleteOf(transferOut),
  CheckStock: ({ input, user, world }) =>
    shortages({ user, world }, transferOut, input.id, {
      stockId: input.outStockId,
      create: input.dtlCreateDtoList,
      update: input.dtlUpdateDtoList,
      remove: input.dtlDeleteDtoList,
    }),
  RemovalsQty: (request) =>
    change(request, ({ lines }) => {
      for (const line of lines) Object.assign(line, { outQty: 0, outCodes: [] })
    }),

  SendBatch: Send,
  AntiSendBatch: AntiSend,
  AuditBatch: Audit,
  AntiAuditBatch: AntiAudit,
  Retrieval,
  MoveInoutFastAudit(request) {
    const bill = ownBill(request, transferOut, request.input.id)
    const status = bill.outBillStatus
    take('send', bill, transferOut, request)
    try {
      take('audit', bill, transferOut, request)
    } catch (error) {
      bill.outBillStatus = status
      throw error
    }
    return [{ id: bill.id, billCode: bill.billCode, status: bill.outBillStatus }]
  },

  /** The quantities that the source requests, and those that all its transfers take, including this one. */
  GetCheckSbill(request) {
    const { input, world } = request
    const source = ownBillWithCode(request, allocation, input.sBillNo)
    return progressOf(world, source, transferOut).map(({ outQty, ...row }) => ({
      ...goodsOf(world, row),
      ...row,
      qty: outQty,
    }))
  },
  UpdateQtyByReq: (request) =>
    change(request, (bill) => {
      if (!bill.sBillNo) refuse('单据没有来源单')
      fillFromSource(request.world, bill, billWithCode(request.world, allocation, bill.sBillNo), transferOut)
    }),
  Print: () => printTemplates.transferOut,
})
