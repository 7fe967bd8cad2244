import type { Translate } from '@/api'
import { selectPage } from '@/masterData'
import { toast } from '@/platform'
import type { SelectRequest, SelectRow } from '@/select'
import type { Employee, EmployeeStock } from './employee'

/** Shops and warehouses belong to organisations, so an organisation must be chosen first. */
export function placeRequest(
  control: 'shop' | 'stock',
  ouIdList: number[],
  t: Translate,
  more: Partial<SelectRequest>,
): SelectRequest | undefined {
  if (!ouIdList.length) return void toast(t('selectOuTips001', '请先选择业务组织'))
  return { key: control, control, page: selectPage, params: { ouIdList, routeName: 'staff', SearchKey: '' }, ...more }
}

/** Replaces all warehouses with the chosen ones. The default stays the default; if there was none, it is the first. */
export function chosenStocks({ id, ouId, employeeStocks }: Employee, rows: SelectRow[]): EmployeeStock[] {
  const hadDefault = employeeStocks.some(({ isDefault }) => isDefault)
  return rows.map((row, index) => {
    const known = employeeStocks.find(({ stockId }) => stockId === row.id)
    return known
      ? { ...known, isDefault: hadDefault ? known.isDefault : !index }
      : {
          id: 0,
          employeeId: id,
          ouId,
          stockId: Number(row.id),
          stockName: String(row.stockName),
          isDefault: !hadDefault && !index,
        }
  })
}
