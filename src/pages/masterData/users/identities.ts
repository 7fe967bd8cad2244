import type { Text } from '@/api'

/** The identities of users: whom a user record represents. */
export const employee = 1
export const customer = 2
export const supplier = 3
export const employeeAndCustomer = 5

export const identities: { value: number; text: Text }[] = [
  { value: employee, text: ['employee', '员工'] },
  { value: customer, text: ['Client', '客户'] },
  { value: supplier, text: ['isSupplierBool', '供应商'] },
  { value: employeeAndCustomer, text: ['EmployeeANDCustomer', '员工+客户'] },
]
export const standsForEmployee = (userType: unknown) => userType === employee || userType === employeeAndCustomer
export const standsForCustomer = (userType: unknown) => userType === customer || userType === employeeAndCustomer

/** Where a user may sign in. */
export const shopTerminal = 2
export const customerTerminal = 6
export const appTerminal = 7

const terminals: { value: number; text: Text }[] = [
  { value: 1, text: ['valuta', '通用'] },
  { value: shopTerminal, text: ['Shop', '店铺'] },
  { value: 5, text: ['isSupplierBool', '供应商'] },
  { value: customerTerminal, text: ['Client', '客户'] },
  { value: appTerminal, text: ['App', 'app'] },
  { value: 8, text: ['BI', 'BI'] },
]
const terminalsByIdentity: Record<number, number[]> = {
  [employee]: [1, 2, 7, 8],
  [customer]: [6, 7],
  [supplier]: [5],
  [employeeAndCustomer]: [1, 2, 6, 7, 8],
}

/**
 * `terminalsOf` returns the terminals where users of an identity can sign in, `firstTerminals` has those that are ticked for
 * a new user.
 */
export const terminalsOf = (userType: unknown) =>
  terminals.filter(({ value }) => terminalsByIdentity[Number(userType)]?.includes(value))
export const firstTerminals: Record<number, number[]> = { [employee]: [1], [customer]: [6], [supplier]: [5] }
