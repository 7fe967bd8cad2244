import { reactive } from 'vue'
import { call } from '@/api'
import { rowsOf, stockRequest, type SelectRow } from '@/select'
import { useScope } from '@/store'
import { keepWarehouses, lastWarehouses } from './kept'
import { routeName, scopes, type Chosen } from './question'

type Choice = Pick<Chosen, 'stockIds' | 'stockName'>
const noWarehouses = (): Choice => ({ stockIds: [], stockName: '' })
export const stocksOf = (rows: SelectRow[]): Choice => ({
  stockIds: rows.map(({ id }) => Number(id)),
  stockName: rows.map(({ stockName }) => stockName).join(),
})
const central = 2

/** The warehouses that each scope searches: the user's own, the ones chosen there before, or those that supply the user's shop. */
export function useWarehouses(seesAllShopKinds: () => boolean) {
  const { isStore, shop, ouId } = useScope()
  const ownWarehouse = (): Choice =>
    shop?.stockId ? { stockIds: [shop.stockId], stockName: shop.stockName ?? '' } : noWarehouses()
  /** If only one warehouse supplies the shop, there is nothing to choose. */
  const suppliers = reactive({ fixed: undefined as Choice | undefined, offered: [] as SelectRow[] })
  let suppliersRequest: Promise<unknown> | undefined
  const askSuppliers = () =>
    (suppliersRequest ??= call
      .get<{ stockId: number; stockName: string }[] | null>(
        'inventoryPort',
        'InvMovereqManagement/GetReatilStockInfos',
        { Type: 1, StockId: shop?.stockId, OuId: ouId },
      )
      .then(
        (found) => {
          if (found?.length === 1) suppliers.fixed = { stockIds: [found[0].stockId], stockName: found[0].stockName }
          else suppliers.offered = (found ?? []).map((row) => ({ ...row, id: row.stockId }))
        },
        () => void (suppliersRequest = undefined),
      ))

  const request = (key: string, scope: number, { ouids, stockIds, stockName }: Chosen) =>
    stockRequest(
      key,
      {
        RouteName: routeName,
        OuIdList: ouids,
        ContainOoss: 0,
        SearchKey: '',
        stockTypeId: scopes[scope].stockTypeId,
      },
      {
        multiple: !!scope,
        contactControl: scope ? 'out' : true,
        ...(scope && seesAllShopKinds() ? {} : { shopControl: 'byShopWorkProperty' as const }),
        ...(scope === central && suppliers.offered.length && { defaultStocks: suppliers.offered }),
        ...(scope && { ticked: stockIds.map((id, index) => ({ id, stockName: stockName.split(',')[index] })) }),
      },
    )

  return {
    isFixed: (scope: number) => (isStore && !scope) || (scope === central && !!suppliers.fixed),
    /** The warehouses of a scope without any choice by the user. */
    first: (scope: number): Choice =>
      isStore && !scope ? ownWarehouse() : (scope === central && suppliers.fixed) || noWarehouses(),
    /** The warehouses with which a scope begins. */
    async of(scope: number): Promise<Choice> {
      if (isStore && !scope) return ownWarehouse()
      if (isStore && scope === central) await askSuppliers()
      if (scope === central && suppliers.fixed) return suppliers.fixed
      const last = lastWarehouses(scope)
      return last ? { stockIds: last.id, stockName: last.name } : noWarehouses()
    },
    /**
     * Stored only for the user's own organisation, because the next visit begins with that. Earlier versions also
     * stored warehouses of others. These are cleared when one of them is chosen again.
     */
    keep(scope: number, { stockIds, stockName }: Choice, ouIds: number[]) {
      if (String(ouIds) === String(ouId)) keepWarehouses(scope, { id: stockIds, name: stockName })
      else if (lastWarehouses(scope)?.id.some((id) => stockIds.includes(id)))
        keepWarehouses(scope, { id: [], name: '' })
    },
    request,
    /** All warehouses that the user may search. */
    all: async (scope: number, chosen: Chosen) => stocksOf(await rowsOf(request('stock', scope, chosen))),
  }
}
