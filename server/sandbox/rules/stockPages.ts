import { stockAccounts } from '../inventory/accounts'
import { stockLines } from '../inventory/available'
import { batchList } from '../inventory/batchList'
import { codeRecords } from '../inventory/codes'
import { hasBatches, needsCodes } from '../engine/codes'
import { stock } from '../engine/stock'
import { total } from '../engine/views'
import { anyCase, type Fields, type Method } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'

const unpaged = { skipCount: 0, maxResultCount: 10_000 }

/** How many pieces each page has of a SKU in a warehouse. */
function qtysOnPages(world: World, stockId: number, skuId: number): Record<string, number> {
  const office = world.accounts.find(({ platformType }) => platformType === 1)!
  const ask = (method: Method, input: Fields) =>
    method({
      ...{ world, user: office, body: input, input: anyCase(input) },
      ...{ headers: new Headers(), setHeader: () => {}, origin: '' },
    }) as Fields
  const { barcode } = catalogue(world).sku(skuId)
  const accounts = ask(stockAccounts, {
    ...{ stockId, barAndSkuList: [barcode], filter: 2, ...unpaged },
    ...{ timeStart: new Date(Date.now() - 86_400_000).toISOString(), timeEnd: new Date().toISOString() },
  })
  const { pagedResultDtoList: lines } = ask(stockLines, { stockIds: [stockId], barAndSkuList: [barcode], ...unpaged })
  const qtyByPage: Record<string, number> = {
    'the stock inquiry': total(lines.items, 'nowQty'),
    'the accounts': accounts.endBalance.qty,
    'the last line of the accounts': (accounts.pagedResultDtoList.items.at(-1) ?? accounts.endBalance).balance,
  }
  if (hasBatches(world, skuId))
    qtyByPage['the list of batches'] = total(ask(batchList, { stockId, barCode: barcode, ...unpaged }).items, 'nowQty')
  if (needsCodes(world, skuId))
    qtyByPage['the list of codes'] = ask(codeRecords, {
      ...{ stockIds: [stockId], inventoryStatus: [2], barCode: barcode, routeName: 'onlyCode' },
      ...unpaged,
    }).totalCount
  return qtyByPage
}

/** Every page shows the actual stock of the goods that have just moved. */
export function stockPages(world: World) {
  let since = stock(world).journal.length
  return (): string[] => {
    const movedKeys = new Set(
      stock(world)
        .journal.slice(since)
        .map(({ stockId, skuId }) => `${stockId}/${skuId}`),
    )
    since = stock(world).journal.length
    return [...movedKeys].flatMap((key) => {
      const [stockId, skuId] = key.split('/').map(Number)
      const actualQty = stock(world).qty(stockId, skuId)
      return Object.entries(qtysOnPages(world, stockId, skuId))
        .filter(([, shown]) => shown !== undefined && shown !== actualQty)
        .map(([page, shown]) => {
          const { productName } = catalogue(world).sku(skuId)
          return `${page} has ${shown} of ${productName} in warehouse ${stockId}, where ${actualQty} lie`
        })
    })
  }
}
