import { call, rowsFrom } from '@/api'
import type { Employee } from '../sale/sale'
import { organisationNumber } from './parameters'

/** The employees who do a kind of work in a shop: 3 takes the money, 8 sells. */
export function employeesOf(typeId: 3 | 8, { ouId, shopId }: { ouId: number; shopId: number }) {
  const anyShop = typeId === 8 && organisationNumber('SD0116') === 1
  return call
    .post<Employee[]>('basicPort', 'EmployeeManagement/GetAllListForSelect', {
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
    })
    .then(rowsFrom<Employee>)
}
