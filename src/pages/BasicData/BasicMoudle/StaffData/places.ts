import { toast } from '@/platform'
import type { SelectRequest, SelectRow } from '@/select'
import type { Employee, EmployeeStock } from './employee'

/** Shops and warehouses belong to organisations. Those that he has are ticked; a shop may come twice. */
export function placeRequest({ ouId, employeeStocks }: Employee, control: 'shop' | 'stock'): SelectRequest | undefined {
  if (!ouId) return void toast('请先选择业务组织')
  const params = { ouIdList: [ouId], routeName: 'staff', SearchKey: '' }
  return { key: control, control, multiple: true, params, ...(control === 'stock' && { ticked: employeeStocks.map(({ stockId, stockName }) => ({ id: stockId, stockName })) }) }
}

/** What was chosen takes the place of all: the usual one stays the usual one, and without any it is the first. */
export function chosenStocks({ id, ouId, employeeStocks }: Employee, rows: SelectRow[]): EmployeeStock[] {
  const hadDefault = employeeStocks.some(({ isDefault }) => isDefault)
  return rows.map((row, index) => {
    const known = employeeStocks.find(({ stockId }) => stockId === row.id)
    return known ? { ...known, isDefault: hadDefault ? known.isDefault : !index } : { id: 0, employeeId: id, ouId, stockId: Number(row.id), stockName: String(row.stockName), isDefault: !hadDefault && !index }
  })
}
