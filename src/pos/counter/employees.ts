import { call, rowsFrom } from '@/api'
import type { Employee } from '../sale/sale'

/** The employees who do a kind of work in a shop, or with `anyShop` in the whole organisation: 3 takes the money, 8 sells. */
export function employeesOf(
  typeId: 3 | 8,
  { ouId, shopId }: { ouId: number; shopId: number },
  { anyShop = false, quiet = false } = {},
) {
  return call
    .post<Employee[]>(
      'basicPort',
      'EmployeeManagement/GetAllListForSelect',
      {
        employeeCode: '',
        employeeName: '',
        deptId: [],
        ouId: [ouId],
        stockId: '',
        status: 1,
        employeeStatus: 1,
        searchKey: '',
        sorting: '',
        ...(anyShop ? { typeId: [typeId] } : { shopEmployeeType: { shopId: [shopId], typeId } }),
      },
      { quiet },
    )
    .then(rowsFrom<Employee>)
}
