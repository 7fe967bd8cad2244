import { call, type Answer } from '@/api'
import { isKnownDate } from '@/common'
import type { MasterRecord, MasterRecordKind } from '@/masterData'
import { employeeRows } from './employeeRows'
import { staff } from './staffList'

export interface EmployeeType {
  id: number
  employeeId: number
  employeeTypeid: number
  employeeTypeidTValue: string
  isDefault: boolean
}
/** One type of work that an employee does in a shop. An employee with two types of work there has two of these records. */
export interface EmployeeShop {
  id: number
  employeeId: number
  ouId: number
  shopId: number
  shopId_ShopName: string
  /** 0 until a type is chosen. */
  employeeTypeId: number
  employeeTypeName: string
  isDefault: boolean
}
export interface EmployeeStock {
  id: number
  employeeId: number
  ouId: number
  stockId: number
  stockName: string
  isDefault: boolean
}
export interface Employee extends MasterRecord {
  employeeCode: string
  employeeName: string
  ouName?: string
  deptId?: number
  deptName?: string
  /** 1 if the employee can be chosen, 0 if not. `status` is 1 for an employee who works here, 0 for others. */
  enableStatus?: number
  sex?: number
  mobile: string
  moblieAreaCode: string
  /** A year of 3000 means that the birthday is unknown. */
  birthday: string
  employeeTypes: EmployeeType[]
  employeeShops: EmployeeShop[]
  employeeStocks: EmployeeStock[]
}

/** Adds the names of types and warehouses to the rows, since the service returns them in other fields. */
function named(employee: Answer<Employee>): Employee {
  const { birthday, employeeTypes, employeeShops, employeeStocks } = employee
  const typeName = (id: number) =>
    employeeTypes?.find(({ employeeTypeid }) => employeeTypeid === id)?.employeeTypeidTValue ?? ''
  return {
    ...employee,
    birthday: isKnownDate(birthday) ? birthday : '',
    employeeTypes: employeeTypes ?? [],
    employeeShops: (employeeShops ?? []).map((row) => ({ ...row, employeeTypeName: typeName(row.employeeTypeId) })),
    employeeStocks: (employeeStocks ?? []).map((row) => ({
      ...row,
      stockName: (row as unknown as { stockId_StockName: string }).stockId_StockName,
    })),
  }
}

export const employee: MasterRecordKind<Employee> = {
  list: staff,
  codeField: 'employeeCode',
  nameField: 'employeeName',
  ouField: 'ouId',
  mayHaveCodeRule: true,
  isSentWhole: true,
  blank: () => ({
    id: 0,
    employeeCode: '',
    employeeName: '',
    mobile: '',
    moblieAreaCode: '',
    sex: 0,
    birthday: '',
    remark: '',
    status: 1,
    enableStatus: 1,
    applyScopeId: 0,
    ouId: 0,
    deptId: 0,
    employeeTypes: [],
    employeeShops: [],
    employeeStocks: [],
  }),
  load: async (id) => named(await call.get<Employee>('basicPort', 'EmployeeManagement/Get', { id })),
  rows: ({ hasCodeRule }) => employeeRows(!hasCodeRule),
}
