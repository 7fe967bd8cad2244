import { call } from '@/api'
import { chosenNames, GetPosPropertySourceArray, type PosProperty } from '../stock/properties'
import { changeCart } from './cart'
import { changedQtyOf, withMark, withoutMark } from './pieces'
import { setOrderSalesman } from '../sale/change'
import { cart, till, type CartLine, type Employee } from '../sale/sale'

const write = (lineId: string, more: Partial<CartLine>) =>
  changeCart((lines) => lines.map((line) => (line.lineId === lineId ? { ...line, ...more } : line)))

export interface ReturnReason {
  id: number
  returnReasonId?: number
  reasonName: string
  returnName?: string
}

/** The reasons for returning goods, as the organisation words them. */
export const refundReasons = () =>
  call.post<ReturnReason[] | null>('basicPort', 'ReturnReason/GetReturnReasonDtlList', {
    returnType: 2,
    ouId: till().ouId,
    returnReasonId: 0,
    reasonCodeOrName: '',
    skipCount: 0,
    maxResultCount: 120_000,
  })

/** Sets the reason why a line's goods are returned. */
export const returnRefundReasons = ({ id, returnReasonId, reasonName }: ReturnReason, lineId: string) =>
  write(lineId, { returnReasonDtlId: id, returnReasonId, returnReasonDtlName: reasonName })

/** The options of a line's goods; of a package, those of each part. */
export interface FlavorTab {
  label: string
  /** The part's place in its package. */
  prop?: number
  children: PosProperty[]
  /** Names of chosen values, by the property's code. */
  selected: Record<string, string>
}

export async function flavorTabs(line: CartLine): Promise<FlavorTab[]> {
  const parts = line.packageProductCollectionList ?? [line]
  const propertiesOf = await GetPosPropertySourceArray([...new Set(parts.map(({ productId }) => productId))])
  return parts
    .map((part, prop): FlavorTab => {
      const children = propertiesOf(part.productId)
      const selected: Record<string, string> = {}
      // Two options may share a value, such as a usual amount of sugar and of ice.
      for (const name of part.productProperty.split(',')) {
        const option = children.find(
          ({ propertyCode, basPropertyValueList }) =>
            !selected[propertyCode] && basPropertyValueList.some(({ propertyValueName }) => propertyValueName === name),
        )
        if (option) selected[option.propertyCode] = name
      }
      return {
        label: part.productName,
        prop: line.packageId ? prop : undefined,
        children,
        selected,
      }
    })
    .filter(({ children }) => children.length)
}

/** What the chosen flavours change in a line, or in a part of a package. A dish that the kitchen makes already gets another ticket. */
function newWish(line: CartLine, { children, selected }: FlavorTab): Partial<CartLine> {
  const chosen = chosenNames(children, selected).join()
  if (chosen === withoutMark(line.productProperty)) return {}
  // Some of the dishes may have been taken off the line since.
  const changedQty = Math.min(line.placedQty || changedQtyOf(line), Math.abs(line.qty))
  return { productProperty: withMark(chosen, changedQty), placedQty: 0 }
}

/** Writes the chosen flavours to the line, where the kitchen reads them. Its price stays. */
export function saveFlavorModification(tabs: FlavorTab[], line: CartLine) {
  if (!line.packageProductCollectionList) return write(line.lineId, newWish(line, tabs[0]))
  write(line.lineId, {
    packageProductCollectionList: line.packageProductCollectionList.map((part, at) => {
      const tab = tabs.find(({ prop }) => prop === at)
      return tab ? { ...part, ...newWish(part, tab) } : part
    }),
  })
}

/** Makes an employee the salesperson of this line, and of the order's next ones. */
export function selectsalesman(lineId: string, employee: Employee) {
  setOrderSalesman(employee)
  write(lineId, { employeeId: employee.id, employeeName: employee.employeeName })
}
/** Whether several people have sold what is in the cart: then each line says who. */
export const hasSeveralSellers = () => new Set(cart().map(({ employeeId }) => employeeId)).size > 1
