import { allGoods, bookQty, countStatus, stockcount } from '../../bills/stockcount'
import { takePage } from '../../bills/countSubmission'
import { next } from '../../engine/bills'
import { conditionsOf } from '../../masterData/goodsConditions'
import { statusNames, type Bill, type Code, type Line } from '../../engine/kind'
import { among, fitting, from, newestFirst, pageOf, until, usualRules } from '../../engine/list'
import { ownBill, ownBills } from '../../engine/ownership'
import { reviewOf } from '../../engine/review'
import { changeOpen, deleteOf, mustBeOpenToChange, saveOf } from '../../engine/save'
import { goodsOf, linePage, stockName, total } from '../../engine/views'
import { anyCase, refuse, service, type Fields, type Request } from '../../service'
import { catalogue } from '../../world/catalogue'
import { goods } from '../../world/goods'
import { companyName } from '../../world/organisations'
import { stocks } from '../../world/stocks'

const countNames = ['', '未盘点', '盘点中', '已盘点']
const save = saveOf(stockcount)

const order = (request: Request, id: unknown = request.input.id) => ownBill(request, stockcount, id)

function billRow({ world }: Pick<Request, 'world'>, bill: Bill) {
  const {
    lines,
    moved: _moved,
    submissions: _submissions,
    isBegunAnew: _anew,
    isRecounted: _isRecounted,
    reviewLog: _log,
    ...header
  } = bill
  return {
    ...header,
    countStatus: countStatus(bill),
    ouName: companyName(bill.ouId),
    stockName: stockName(world, bill.stockId),
    stockTypeId: stocks(world).find(({ id }) => id === Number(bill.stockId))?.stockTypeId,
    statusName: statusNames[bill.firstCheckStatus],
    countStatusName: countNames[countStatus(bill)],
    firstQty: total(lines, 'firstQty'),
    firstChecker: bill.auditBy ?? '',
    hasDtl: lines.length > 0,
  }
}

/** The lines in zones, or those outside. */
function page(request: Request, isZoned: boolean) {
  const { input, world } = request
  const bill = order(request)
  const zone = input.filter ? input.filterField : undefined
  const lines = bill.lines.filter((line) => !!line.locationCode === isZoned && (!zone || line.locationCode === zone))
  const show = ({ codes, sign: _sign, ...line }: Line) => {
    const batch = goods(world).batches.find((other) => other.skuId === line.skuId && other.batchNo === line.batchNo)
    const invQty = bookQty(world, bill, line)
    // The book stock has no zones, so it is compared with the sum of all zones.
    const linesInAllZones = bill.lines.filter(({ skuId, batchNo }) => skuId === line.skuId && batchNo === line.batchNo)
    return {
      ...goodsOf(world, line),
      ...line,
      invQty,
      firstDiffQty: total(linesInAllZones, 'firstQty') - invQty,
      billCode: bill.billCode,
      productionDate: batch?.productionDate ?? '',
      expirationDate: batch?.expirationDate ?? '',
      supplierName: '',
      basProductPropertyRpcDtos: [],
      uniqueList: (codes ?? []) as Code[],
    }
  }
  return { pagedResultDtoList: linePage(world, lines, input, show, {}).pagedResultDtoList }
}

export default service(['ShopTools'], {
  QueryData(request) {
    const { input, world } = request
    const matchingBills = fitting(ownBills(request, stockcount), input, {
      ...usualRules(world),
      status: among('firstCheckStatus'),
      countStatus: (bill, asked) => among('countStatus')({ countStatus: countStatus(bill) }, asked),
      ouId: among('ouId'),
      stockId: among('stockId'),
      createdTimeStart: from('createdTime'),
      createdTimeEnd: until('createdTime'),
      effectiveTimeStart: from('auditTime'),
      effectiveTimeEnd: until('auditTime'),
      modifiedDateStart: (bill, time) =>
        from('modifiedTime')({ modifiedTime: bill.modifiedTime ?? bill.createdTime }, time),
      modifiedDateEnd: (bill, time) =>
        until('modifiedTime')({ modifiedTime: bill.modifiedTime ?? bill.createdTime }, time),
      zoning: (bill) => bill.zoning,
    })
    return pageOf(newestFirst(matchingBills), input, (bill) => billRow({ world }, bill))
  },
  Get: (request) => billRow(request, order(request)),
  Paging: (request) => page(request, false),
  PagingZoning: (request) => page(request, true),

  Create: save,
  Update: save,
  Delete(request) {
    for (const { id } of request.input.entityOuDtos as Fields[])
      deleteOf(stockcount)({ ...request, input: anyCase({ id }) })
  },
  ...reviewOf(stockcount),

  /** Starts the order anew with all its goods. */
  AppAddAllSkuUpdate(request) {
    const { world } = request
    changeOpen(request, stockcount, order(request), (bill) => {
      if (bill.lines.some((line) => line.locationCode)) refuse('有分区盘点数据的单据不能加载商品!')
      bill.lines = allGoods(world, bill).map((line) => ({
        id: next(world, 'line', 70_001),
        ...line,
        locationCode: '',
        firstQty: 0,
        codes: [],
      }))
      // After a review, starting anew begins a second count.
      Object.assign(bill, { submissions: [], isBegunAnew: (bill.reviewLog ?? []).length > 0, isRecounted: false })
    })
  },
  AppUpdate: (request) => takePage(request.world, order(request), request.input),

  AppZoningDelete(request) {
    const { locationCode, stockcountId } = request.input
    changeOpen(request, stockcount, order(request, stockcountId), (bill) => {
      if (bill.lines.some((line) => line.locationCode === locationCode && line.firstLockingStatus === 1))
        refuse(`分区${locationCode}已冻结`, 103)
      bill.lines = bill.lines.filter((line) => line.locationCode !== locationCode)
    })
  },
  /** 4 reopens closed zones. */
  OperateDtl(request) {
    if (Number(request.input.operateId) !== 4) refuse('不支持的操作')
    const bill = order(request)
    mustBeOpenToChange(bill, stockcount, '解冻')
    const zones = new Set<string>(request.input.isUnFrozenLocationCodes ?? [])
    const lines = bill.lines.filter((line) => zones.has(line.locationCode))
    if (!lines.length) refuse('分区没有已提交的数据', 101)
    for (const line of lines) line.firstLockingStatus = 0
  },

  ProductFilterAllDtlSku(request) {
    const fits = conditionsOf(order(request).productFilterJson)
    return catalogue(request.world)
      .skus.filter(fits)
      .map((sku) => sku.skuId)
  },
  /** The lines that don't fit the order's conditions, by group. */
  CheckProductFilterSkuIds(request) {
    const { sku } = catalogue(request.world)
    return (request.body as Fields[]).map((group) => {
      const fits = conditionsOf(order(request, group.id).productFilterJson)
      return { ...group, dtlList: (group.dtlList as Fields[]).filter((line) => !fits(sku(line.skuId))) }
    })
  },
  CreateFileBackup(request) {
    const { stockcountOrderId, fileName, fileUrl } = request.input
    if (!fileName || !fileUrl) refuse('备份文件不存在')
    ;(order(request, stockcountOrderId).backups ??= []).push({
      fileName,
      fileUrl,
      createdTime: new Date().toISOString(),
    })
  },
})
