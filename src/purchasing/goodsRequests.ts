import { serviceUrl, type PriceRight } from '@/api'
import { hasBatches } from '@/batches'
import type { BatchSetting, ScanPageQuestion, PriceName, AddGoodsQuestion } from '@/bills/questions'
import { uniqueModeIn } from '@/scan'
import { path, purchasePrices } from './purchaseBill'
import { mostPieces, type Purchase } from './usePurchase'

/* What a purchase bill tells the pages on which goods are entered. */

/** The chain gives single pieces codes of their own. */
export const hasCodes = (bill: Purchase['bill']) => bill.parameters.values.Sys0025 === '1'

/** How the bill wants batches chosen and made. Nothing where the bill or its chain has none. */
export const batchSetting = ({ bill, kind }: Purchase): BatchSetting | undefined =>
  kind.batches && hasBatches(bill.parameters.values)
    ? {
        ...kind.batches,
        billId: bill.id,
        ouId: bill.header.stockOuId,
        ouName: String(bill.header.stockOuName ?? ''),
        listedOuId: bill.header.purchaseOuId,
        stockId: bill.header.stockId,
        stockName: bill.header.stockName,
      }
    : undefined

/** The request to the scan page, by how much that page has to check. */
export function scanRequest(purchase: Purchase): ScanPageQuestion {
  const { bill, kind, open: openQuantities } = purchase
  const { ouId } = bill.scope
  const isConsigned = bill.header.billType === 2
  const goods: ScanPageQuestion = {
    outOuId: ouId,
    inOuId: ouId,
    saleModeIds: isConsigned ? [1] : [0, 2, 3],
    qtyMax: mostPieces(bill.parameters.values),
  }
  if (kind.scan === 'plain') return goods
  const bound = {
    ...goods,
    isCombinedProduct: true,
    ...(isConsigned && { supplierId: bill.header.supplierId }),
    ...(kind.inventoryStatus && { inventoryStatus: kind.inventoryStatus }),
  }
  if (kind.scan === 'ordered') return bound
  return {
    ...bound,
    inOuId: '',
    ...(kind.goesOut ? { inventoryStatus: [2], stockId: bill.header.stockId } : { inventoryStatus: [1, 2, 3, 4] }),
    isRecordableQty: openQuantities.isCounted(),
    sourceBillNo: bill.header.sourceBillNo,
    mainId: bill.id,
    invReqUrl: serviceUrl(kind.service, path(kind, kind.lines.openQtyRules!.perSku)),
    hasUnique: hasCodes(bill),
    uniqueByMode: true,
    batchConfig: batchSetting(purchase),
  }
}

/** A product's colours and sizes, with the supplier's prices. */
export function specConfig({ bill, kind }: Purchase, product?: AddGoodsQuestion['product']): AddGoodsQuestion {
  const { billType, supplierId, amountComputationModeId, taxComputationModeId } = bill.header
  const computation = Number(amountComputationModeId)
  const rights: [PriceName, PriceRight][] = [
    ['price', 'Price'],
    ['discount', 'Discount'],
    ['settlementPrice', 'SettlementPrice'],
    ['settlementAmount', 'Money'],
  ]
  return {
    productId: '',
    totalQty: bill.totalQty,
    emitKey: 'specSave',
    product,
    httpParams: {
      id: bill.id,
      outOuId: bill.scope.ouId,
      outStockId: '',
      inOuId: '',
      inStockId: '',
      productCode: '',
      billType: 0,
    },
    asked: {
      supplierIdList: billType === 2 ? [supplierId] : [],
      saleModeIds: billType === 2 ? [1] : [0, 2, 3],
      excludeProductId: [],
      isCombinedProduct: false,
    },
    priced: {
      service: kind.service,
      grid: path(kind, 'GetByApp'),
      preview: path(kind, 'PreModSupDisByApp'),
      query: { [kind.lines.gridKey]: bill.id },
      billId: bill.id,
      typed: [
        ...(computation === 0 || Number(taxComputationModeId) === 0 ? (['discount'] as const) : []),
        ...(computation > 0 ? (['settlementPrice'] as const) : []),
        ...(computation === 2 ? (['settlementAmount'] as const) : []),
      ],
      seen: rights.filter(([, right]) => bill.sees(right)).map(([name]) => name),
      mask: purchasePrices.masks.Money,
      most: mostPieces(bill.parameters.values),
      takesMarkup: bill.parameters.values.CG0007 !== '0',
      hasCodes: !!kind.codes && uniqueModeIn(bill.parameters.values) === 'whole',
    },
  }
}
