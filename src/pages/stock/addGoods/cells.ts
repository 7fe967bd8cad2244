import { GET_SYSTEM_PARAM, type Parameters, type Text } from '@/api'
import { hasBatches } from '@/batches'
import type { GoodsSku, GridCell } from '@/bills/lines'
import { systemParamsForScan, type AddGoodsQuestion, type SpecLine } from '@/bills/questions'
import { FLOAT_CALC } from '@/common'
import { events } from '@/platform'
import { isByCodes, uniqueModeIn } from '@/scan'
import { refusalOf } from '@/stocktaking'
import { countedOnDevice } from './deviceGoods'
import { findSkus, type Product } from './goods'
import { pricedCells, pricesOf } from './pricedCells'

const scanPieces: Text = ['scanUniqueGoods', '唯一码管理的商品，请扫描唯一码录入']

/** Why a SKU can't be entered by hand on this bill. */
function lockOf(
  sku: GoodsSku,
  config: Pick<AddGoodsQuestion, 'httpParams' | 'limits' | 'isPassBatchAndUniqueVerify'>,
  parameters: Parameters,
): Text | undefined {
  const { isCheckIsCombine, isCheckIsServiceCategory, brandId } = config.httpParams
  if (isCheckIsCombine && sku.isCombine) return ['combinedByParts', '组合商品不能录入，请选择其中的单品']
  if (isCheckIsServiceCategory && sku.serviceProductEnabled)
    return ['serviceHasNoStock', '服务类商品没有库存，不能录入']
  if (brandId && sku.brandId && Number(brandId) !== Number(sku.brandId)) return ['otherBrand', '商品品牌与单据不匹配']
  // The count would take neither these goods nor those that come after them in the same entry.
  const outside = refusalOf(config.limits ?? {}, sku)
  if (outside) return outside
  if (config.isPassBatchAndUniqueVerify) return undefined
  if (isByCodes(sku, [], uniqueModeIn(parameters))) return scanPieces
  if (sku.lotMgt && hasBatches(parameters)) return ['scanBatchGoods', '批次管理的商品，请扫描录入']
}

const severalLines: Text = ['severalLines', '在单据中有多行明细的规格，请在单据中修改']

/**
 * A SKU with its line. A SKU with several lines, for batches or repeated entries, is locked, since one quantity can't be
 * split between them.
 */
function cellOf(sku: GoodsSku, lines: SpecLine[], lock?: Text): GridCell {
  const skuLines = lines.filter((line) => Number(line.skuId) === Number(sku.skuId))
  const held = skuLines.reduce((sum, line) => FLOAT_CALC.add(sum, Number(line.qty)), 0)
  return { sku, qty: held, held, line: skuLines[0], lock: lock ?? (skuLines.length > 1 ? severalLines : undefined) }
}

/**
 * The bill's service returns only one line for each SKU. A SKU that has several is locked, and shows their sum, unless it
 * can only be scanned.
 */
function pricedCell(cell: GridCell, lines: SpecLine[], isCoded: boolean): GridCell {
  const { qty, held, line, lock } = cellOf(cell.sku, lines, isCoded ? scanPieces : undefined)
  if (lock !== severalLines) return { ...cell, line, lock }
  const amount = lines
    .filter(({ skuId }) => Number(skuId) === Number(cell.sku.skuId))
    .reduce((sum, line) => FLOAT_CALC.add(sum, pricesOf(line).settlementAmount), 0)
  return { ...cell, qty, held, lock, prices: { ...cell.prices!, settlementAmount: amount } }
}

const askBill = async (productCode: string) => (await events.ask('getProductLines', productCode)) ?? []

/** The grid of a product: its SKUs with their quantities in the bill or, for stocktaking, the quantities counted so far. */
export async function loadCells(config: AddGoodsQuestion, product: Product): Promise<GridCell[]> {
  if (config.priced) {
    const [cells, skus, lines] = await Promise.all([
      pricedCells(config.priced, product),
      config.priced.hasCodes ? findSkus(config, product) : [],
      askBill(product.productCode),
    ])
    const coded = new Set(skus.filter((sku) => sku.uniqueMgt).map((sku) => Number(sku.skuId)))
    return cells.map((cell) => pricedCell(cell, lines, coded.has(Number(cell.sku.skuId))))
  }
  const { httpParams, isLocalDatabase, isPassBatchAndUniqueVerify, billCode = '', locationCode = '' } = config
  function askParameters() {
    if (isPassBatchAndUniqueVerify) return {}
    // A count reads them from the device: there may be no network in the basement.
    if (isLocalDatabase) return (systemParamsForScan.get() ?? {}) as Parameters
    return GET_SYSTEM_PARAM({ ouId: Number(httpParams.outOuId || httpParams.inOuId) || 0 })
  }
  const [skus, parameters, lines, countedBySku] = await Promise.all([
    findSkus(config, product),
    askParameters(),
    httpParams.id ? askBill(product.productCode) : [],
    isLocalDatabase ? countedOnDevice(billCode, locationCode, product.id) : new Map<number, number>(),
  ])
  return skus.map((sku) => {
    const lock = lockOf(sku, config, parameters)
    // New counts are added to the earlier ones.
    return isLocalDatabase
      ? { sku, qty: 0, held: countedBySku.get(Number(sku.skuId)) ?? 0, lock }
      : cellOf(sku, lines, lock)
  })
}
