import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { employees, type Employee } from '../world/employees'
import { menusOfRole, type Account } from '../world/people'
import type { MasterKind, MasterRecord } from './engine'

const numbers = (rows: Fields[] | undefined, field: string) => [
  ...new Set((rows ?? []).map((row) => Number(row[field]))),
]

/** A user who signs in as this employee works in the employee's shops. */
const copyShops = (account: Account, { shopIds }: Employee) => void (account.shopIds = [...shopIds])

export const staffKind: MasterKind<Employee> = {
  name: '职员',
  rows: employees,
  code: 'employeeCode',
  title: 'employeeName',
  required: {
    employeeCode: '职员编码必填！',
    employeeName: '职员名称必填！',
    ouId: '业务组织必填！',
    deptId: '部门必填！',
    employeeTypes: '职员类型必选！',
  },
  rule: 'E',
  blank: (id, { world }) => ({
    id,
    employeeName: '',
    employeeCode: '',
    mobile: '',
    ouId: world.group.ouId,
    deptId: 0,
    status: 1,
    enableStatus: 1,
    shopIds: [],
    typeIds: [],
    stockIds: [],
  }),
  lists: { employeeShops: 'employeeShops', employeeStocks: 'employeeStocks', employeeTypes: 'employeeTypes' },
  write(employee, fields, { world }) {
    const typeIds = numbers(fields.employeeTypes, 'employeeTypeid')
    const mismatchedRow = fields.employeeShops?.find((row: Fields) => !typeIds.includes(Number(row.employeeTypeId)))
    if (mismatchedRow) refuse(`${mismatchedRow.shopId_ShopName ?? '店铺'}的职员类型不在职员类型中`)
    Object.assign(employee, {
      typeIds,
      shopIds: numbers(fields.employeeShops, 'shopId'),
      stockIds: numbers(fields.employeeStocks, 'stockId'),
    })
    for (const account of world.accounts) if (account.employeeId === employee.id) copyShops(account, employee)
  },
  usedBy: (employee, { world }) =>
    world.accounts.some(({ employeeId }) => employeeId === employee.id) ? '还有登录用户' : undefined,
}

const roles = {
  office: '总部',
  area: '区域经理',
  manager: '店长',
  clerk: '店员',
  customer: '加盟客户',
  supplier: '供应商',
}
export const allRoles = Object.entries(roles).map(([roleCode, displayName], index) => ({
  id: index + 1,
  roleCode,
  displayName,
  status: 1,
}))

/** Customers and suppliers have a menu of their own, whatever role was chosen. */
const outsiders: Partial<Record<Account['platformType'], string>> = { 3: 'supplier', 5: 'customer' }

/** Terminal types: 2 for shops, 5 for suppliers, 6 for customers. */
function platformOf(userType: number, scopes: number[]): Account['platformType'] {
  if (userType === 3) return 3
  if (userType === 2 || (userType === 5 && scopes.includes(6))) return 5
  return scopes.includes(2) ? 2 : 1
}

/** The id of the record is the user's id. */
type User = MasterRecord & { account: Account; userCode: string; displayName: string }
const userOf = (account: Account): User => ({
  id: account.userId,
  account,
  userCode: account.userCode,
  displayName: account.userName,
  sent: account.sent,
})

/** The users as records. Changes are written into their accounts. */
function users(world: World) {
  const rows = world.accounts.map(userOf)
  return Object.assign(rows, {
    push: (...more: User[]) => world.accounts.push(...more.map(({ account }) => account)),
    splice(at: number, count: number) {
      world.accounts.splice(at, count)
      return Array.prototype.splice.call(rows, at, count) as User[]
    },
  })
}

export const userKind: MasterKind<User> = {
  name: '用户',
  rows: users,
  code: 'userCode',
  title: 'displayName',
  required: { userCode: '用户编码必填！', displayName: '用户名称必填！', ouId: '业务组织必填！' },
  blank(id, { world }) {
    const account: Account = {
      login: '',
      password: '',
      title: '',
      userId: id,
      userName: '',
      userCode: '',
      phoneNumber: '',
      platformType: 1,
      userType: 1,
      employeeId: 0,
      ouId: world.group.ouId,
      shopIds: [],
      userContacts: [],
      gravatar: '',
      language: 'zh-Hans',
      status: 1,
      roleCodes: [],
    }
    return userOf(account)
  },
  write(user, fields, { world, user: me }) {
    const { account, userCode, displayName } = user
    if (account === me && !Number(fields.status)) refuse(`${displayName}是您自己，不能停用`)
    const isNew = !account.password
    if (isNew || fields.updatePassWord) {
      if (!fields.password) refuse('密码必填！')
      account.password = fields.password
    }
    if (
      fields.phoneNumber &&
      world.accounts.some((other) => other !== account && other.phoneNumber === fields.phoneNumber)
    )
      refuse('手机号已被其他用户使用')
    const scopes = [...(fields.applyscope ?? [])].map(Number)
    if (!scopes.length) refuse(fields.userType ? '请选择终端类型' : '请选择身份类型')
    const userType = Number(fields.userType)
    const platformType = platformOf(userType, scopes)
    const { password: _password, endPassword: _end, ...sentFields } = user.sent!
    const contact = {
      contactId: Number(fields.contactId),
      contactName: fields.contact_name,
      contactCode: fields.contact_code,
    }
    // Without roles in the request, the user keeps the present ones.
    const roleCodes: string[] = [...(fields.roleCodes ?? account.roleCodes)]
    const isKnown = account.userContacts.some(({ contactId }) => contactId === contact.contactId)
    Object.assign(account, {
      userCode,
      login: `${userCode.toLowerCase()}@demo.com`,
      userName: displayName,
      title: displayName,
      phoneNumber: fields.phoneNumber ?? '',
      ouId: Number(fields.ouId),
      status: Number(fields.status),
      platformType,
      userType,
      employeeId: Number(fields.employeeId ?? 0),
      roleCodes,
      // A change of the name alone keeps the menu that was set up for this account.
      ...((isNew || roleCodes[0] !== account.roleCodes[0]) && menusOfRole(outsiders[platformType] ?? roleCodes[0])),
      sent: sentFields,
      // The page shows only one of several contacts. If that is still one of the user's own, all of them are kept.
      userContacts: platformType === 5 ? (isKnown ? account.userContacts : [contact]) : [],
      ...(platformType === 3 && {
        contactId: Number(fields.contactId),
        contact_name: fields.contact_name,
      }),
    })
    const employee = employees(world).find(({ id }) => id === account.employeeId)
    if (employee) copyShops(account, employee)
  },
  usedBy: ({ account }, { user }) => (account === user ? '是您自己' : undefined),
}
