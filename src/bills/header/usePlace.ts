import { ouRequest, stockRequest } from '@/select'
import type { Bill, BillHeader } from '../bill/kind'
import { useChoices } from './useChoices'

/** Where a header keeps its one organisation and warehouse. */
export interface PlaceFields {
  ou: 'ouId' | 'outOuId' | 'inOuId'
  ouName: 'ouName' | 'outOuName' | 'inOuName' | 'inOuIdName'
  stock: 'stockId' | 'outStockId' | 'inStockId'
  stockName: 'stockName' | 'outStockName' | 'inStockName'
}
/** A header with one organisation and warehouse. */
export interface PlacedHeader
  extends
    BillHeader,
    Partial<Record<PlaceFields['ou' | 'stock'], number | ''>>,
    Partial<Record<PlaceFields['ouName' | 'stockName'], string>> {}

interface PlaceRules {
  fields: PlaceFields
  /** Further conditions for the warehouses that are offered, beside the chosen organisation. */
  offer?: Record<string, unknown>
  /** Whether both are locked although the bill itself can be changed. */
  isLocked?: () => boolean
  /** Customers' users have their own organisation, unless the kind leaves them the choice. The warehouse is always theirs. */
  isFree?: boolean
}

/** The organisation and the warehouse of a bill that has one of each: who picks them, and what a new bill begins with. */
export function usePlace<H extends PlacedHeader>(
  bill: Bill<H>,
  { fields, offer, isLocked = () => !!bill.header.hasDtl, isFree = false }: PlaceRules,
) {
  const { scope, kind } = bill
  const set = (values: Record<string, unknown>) => void Object.assign(bill.header, values)
  const isFixed = () => scope.isStore || isLocked()

  const choices = useChoices(bill, {
    ou: {
      isLocked: () => isFixed() || (scope.isCustomer && !isFree),
      request: () => ouRequest('ou'),
      take({ id, ouName }) {
        // Choosing the same organisation again keeps its warehouse.
        if (String(id) === String(bill.header[fields.ou])) return false
        set({ [fields.ou]: id, [fields.ouName]: ouName, [fields.stock]: '', [fields.stockName]: '' })
        void bill.getSystemParams()
      },
    },
    stock: {
      isLocked: isFixed,
      request: () =>
        stockRequest(
          'stock',
          { RouteName: kind.pageKey, OuId: bill.header[fields.ou], OuIdList: [], containOoss: 1, ...offer },
          { contactControl: true },
        ),
      take: ({ id, stockName }) => set({ [fields.stock]: id, [fields.stockName]: stockName }),
    },
  })

  return {
    ...choices,
    fields,
    preset() {
      const { ouId, ouName, shop } = scope
      set({
        [fields.ou]: ouId,
        [fields.ouName]: ouName,
        ...(shop && { [fields.stock]: shop.stockId, [fields.stockName]: shop.stockName }),
      })
    },
  }
}
