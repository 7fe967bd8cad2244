import type { World } from './index'
import type { Account } from './people'

/** Kinds of work: 2 counts and inspects, 10 sells on the floor. At a till, 3 is the cashier and 8 the salesperson. */
const inspector = 2
const seller = 10
const cashier = 3
const salesperson = 8
/** Manages shops of the chain, for its dashboards. */
const manager = 5

export interface Employee {
  id: number
  employeeName: string
  employeeCode: string
  mobile: string
  ouId: number
  deptId: number
  /** 1 works here, 0 has left. */
  status: number
  /** 0 means that the employee can't be chosen any more. */
  enableStatus: number
  shopIds: number[]
  typeIds: number[]
  stockIds: number[]
  sent?: Record<string, unknown>
}

/** Everybody who works for the retailer; some of them can sign in. */
export const employees = (world: Pick<World, 'accounts' | 'shops' | 'keep'>) =>
  world.keep('employees', () => {
    const person = (id: number, employeeName: string, shopIds: number[], typeIds: number[]): Employee => {
      const stockIds = world.shops.filter((shop) => shopIds.includes(shop.id)).map((shop) => shop.stockId)
      const isAnywhere = shopIds.length !== 1
      return {
        id,
        employeeName,
        employeeCode: `E${id}`,
        mobile: `1390013${id}`,
        ouId: 3,
        deptId: 601,
        status: 1,
        enableStatus: 1,
        shopIds,
        typeIds,
        stockIds: isAnywhere ? [20, 21, 22, 23, 25] : stockIds,
      }
    }
    const clerks = [
      person(1011, '林晓', [11], [seller, inspector, cashier, salesperson]),
      person(1012, '孙悦', [11], [seller, salesperson]),
      person(1013, '赵琳', [12], [inspector]),
      person(1014, '何静', [12], [seller, cashier, salesperson]),
      person(1015, '吴波', [13], [seller, inspector, cashier, salesperson]),
      person(1016, '周强', [], [inspector]),
    ]
    return [
      ...world.accounts
        .filter(
          ({ platformType, employeeId }) =>
            platformType !== 5 && employeeId && !clerks.some(({ id }) => id === employeeId),
        )
        .map((account) => {
          const manages = account.homes?.includes('storeManager')
          // A user with all home pages also manages shops, and sells in none.
          if (manages && !account.shopIds.length)
            return person(account.employeeId, account.userName, [11, 12], [manager])
          const employee = person(account.employeeId, account.userName, account.shopIds, [
            inspector,
            cashier,
            salesperson,
            ...(manages ? [manager] : []),
          ])
          // An employee without a shop works only in these warehouses.
          return account.stockIds && !account.shopIds.length ? { ...employee, stockIds: account.stockIds } : employee
        }),
      ...clerks,
    ]
  })

/** A user's name in the employee's record, which stays the same if the user changes the name in the app. */
export const staffName = (world: World, { employeeId, userName }: Account) =>
  employees(world).find(({ id }) => id === employeeId)?.employeeName ?? userName
