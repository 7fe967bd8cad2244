import type { Translate } from '@/api'
import { asker, useOrganisation } from '@/reports/whose'
import { stockRequest, usePicks } from '@/select'

/** The warehouses of a report. */
export interface StockPlace {
  ouIds: number[]
  ouName: string
  stockIds: number[]
  stockName: string
}
/** The warehouses as conditions of the request. */
export const placeConditions = ({ ouIds, stockIds }: StockPlace) => ({ ou_id: ouIds, stock_id: stockIds })
/** Users who work in a shop can only see its own warehouse. */
export const lock = { stock: ['stock_id'] }

/** The place whose stock a report shows. Choosing another organisation clears the warehouses. */
export function useStockPlace(
  t: Translate,
  currentPlace: () => StockPlace,
  choose: (place: Partial<StockPlace>) => void,
) {
  const { isStore, shop } = asker()
  const organisation = useOrganisation(
    t,
    (organisations) =>
      choose({
        ouIds: organisations.map(({ id }) => id),
        ouName: organisations.map(({ ouName }) => ouName).join(),
        stockIds: [],
        stockName: '',
      }),
    { chosenIds: () => currentPlace().ouIds, multiple: true, mayEmpty: true },
  )
  const { pick } = usePicks({
    reportStock: (rows) =>
      choose({ stockIds: rows.map(({ id }) => Number(id)), stockName: rows.map(({ stockName }) => stockName).join() }),
  })
  return {
    first: {
      ouIds: organisation.ownOu.id ? [organisation.ownOu.id] : [],
      ouName: organisation.ownOu.ouName,
      stockIds: isStore && shop?.stockId ? [shop.stockId] : [],
      stockName: (isStore && shop?.stockName) || '',
    } satisfies StockPlace,
    chooseOu: organisation.open,
    chooseStock: isStore
      ? undefined
      : () => {
          const { ouIds, stockIds, stockName } = currentPlace()
          return pick(
            stockRequest(
              'reportStock',
              { OuIdList: ouIds, SearchKey: '' },
              {
                multiple: true,
                contactControl: true,
                ticked: stockIds.map((id, index) => ({ id, stockName: stockName.split(',')[index] })),
              },
            ),
          )
        },
  }
}
