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
/** An employee's work in a shop. Somebody who does two kinds of work there has two of these. */
export interface EmployeeShop {
  id: number
  employeeId: number
  ouId: number
  shopId: number
  shopId_ShopName: string
  /** 0 until it is chosen. */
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
  /** 1 at work, 0 gone; `status` is that of the record. */
  enableStatus?: number
  sex?: number
  mobile: string
  moblieAreaCode: string
  /** The year 3000 stands for none. */
  birthday: string
  employeeTypes: EmployeeType[]
  employeeShops: EmployeeShop[]
  employeeStocks: EmployeeStock[]
}

/** Shops and warehouses come with the names of their types and places elsewhere. */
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
