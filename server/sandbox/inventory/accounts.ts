import { spanAsked } from '../book/requestedShops'
import { pageOf } from '../engine/list'
import { refuse, type Method } from '../service'
import { catalogue } from '../world/catalogue'
import { goodsAsked, stocksAsked } from './requestedStocks'
import { grouped } from './grouped'
import { kindName } from './kindNames'
import { movesIn, stockAt } from './ledger'

/** The moves of a warehouse in a period, each with the stock after it. Searching for a bill only hides the other rows. */
export const stockAccounts: Method = (request) => {
  const { input, world } = request
  const [place] = Number(input.stockId) ? stocksAsked(request) : []
  if (!place) refuse('仓库不存在')
  const span = spanAsked(input, 'timeStart', 'timeEnd')
  const { sku } = catalogue(world)
  const wantedSkuIds = new Set(goodsAsked(world, input).map(({ skuId }) => skuId))
  const isMeant = ({ skuId, batchNo }: { skuId: number; batchNo: string }) =>
    wantedSkuIds.has(skuId) && (!input.batchNo || batchNo === input.batchNo)
  const moves = movesIn(world, place.id, span).filter(isMeant)
  const endQty = [...stockAt(world, place.id, span.until)].reduce(
    (sum, [skuId, qty]) => sum + (wantedSkuIds.has(skuId) ? qty : 0),
    0,
  )
  const beginQty = endQty - moves.reduce((sum, { qty }) => sum + qty, 0)
  const level = Number(input.filter ?? 0)
  const keyOf = ({ by, skuId, batchNo, time }: (typeof moves)[number]) =>
    [by.billCode, time, level === 1 && sku(skuId).productId, level === 2 && `${skuId}/${batchNo}`].join()
  let balance = beginQty
  const rows = [...grouped(moves, keyOf).values()].map((rowMoves) => {
    const [{ by, time, skuId, batchNo }] = rowMoves
    const { productCode, productName, barcode } = sku(skuId)
    const qty = rowMoves.reduce((sum, move) => sum + move.qty, 0)
    return {
      billCode: by.billCode,
      checkTime: new Date(time).toISOString(),
      barcode: level === 2 ? barcode : null,
      productCode: level ? productCode : null,
      productName: level ? productName : null,
      batchNo: level === 2 ? batchNo : '',
      manualCode: by.manualCode ?? '',
      qty,
      sourceObjectName: by.partner ?? '',
      balance: (balance += qty),
      billTypeName: kindName(rowMoves[0]),
    }
  })
  const searchText = String(input.billCode ?? '')
    .trim()
    .toLowerCase()
  return {
    pagedResultDtoList: pageOf(
      rows.filter(({ billCode }) => billCode.toLowerCase().includes(searchText)),
      input,
      (row) => row,
    ),
    beginBalance: { qty: beginQty },
    endBalance: { qty: endQty },
  }
}
