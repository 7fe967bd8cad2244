import { call } from '@/api'
import type { RecordKind } from '@/records'
import { kept } from '@/store'
import { terminalsOf } from './identities'

export interface User {
  id: number
  ouId: number
  userCode: string
  displayName: string
  /** Only what is typed here: a stored one never comes. */
  password: string
  endPassword: string
  userType: number | ''
  applyscope: number[]
  phoneNumber: string
  moblieAreaCode: string
  employeeId?: number | ''
  contactId?: number
  roleCodes: string[]
  domainName?: string
  [field: string]: unknown
}

const path = (method: string) => `User/${method}`

const blank = (): User => ({
  userCode: '', password: '', endPassword: '', displayName: '', moblieAreaCode: '', phoneNumber: '', email: '', userGroupId: '', ouId: Number(kept.ouId.get()), ouName: kept.ouName.get() ?? '',
  status: 1, userType: '', languageId: 0, isReg: false, remark: '', roleCodes: [], effectiveStart: '', effectiveEnd: '', applyscope: [1],
  createdTime: '', createdBy: '', modifiedTime: '', modifiedBy: '', isMaster: false, userId: '', employeeName: '', updatePassWord: false, passwordStrength: 0, id: 0,
})

/** A password goes out only when somebody has typed one. Each save lets the user in for five more years. */
function sent({ password, endPassword, ...user }: User) {
  const now = new Date()
  return {
    ...user, ...(password && { password, endPassword }), updatePassWord: !!password,
    applyscope: terminalsOf(user.userType).map(({ value }) => value).filter((value) => user.applyscope.includes(value)),
    effectiveStart: now, effectiveEnd: new Date(now.getFullYear() + 5, 11, 31),
  }
}

export const userKind: Omit<RecordKind<User>, 'prepare' | 'rows'> = {
  blank,
  async load(id) {
    const user = await call.get<User>('basicPort', path('Get'), { id })
    const isOurs = user.ouId === Number(kept.ouId.get())
    return { ...user, password: '', endPassword: '', ouName: user.ouName ?? (isOurs ? kept.ouName.get() : ''), applyscope: (user.applyscope ?? []).map(Number), roleCodes: user.roleCodes ?? [] }
  },
  create: (user) => call.post('basicPort', path('Create'), sent(user)),
  update: (user) => call.put('basicPort', path('Update'), sent(user)),
  async alike({ userCode, ouId }) {
    const { items } = await call.post<{ items: User[] }>('basicPort', path('GetAll'), { userCode, ouId: [ouId], SkipCount: 0, MaxResultCount: 100 })
    return items.filter((other) => other.userCode === userCode).map(({ id }) => id)
  },
  remove: ({ id, ouId }) => call.post('basicPort', path('BatchDelete'), [{ id, ouId }]),
}

export interface Role {
  roleCode: string
  displayName: string
}
/** What the roles of an organisation are called: a user has only their codes. */
export async function rolesOf(ouId: number) {
  const { items } = await call.post<{ items: Role[] }>('basicPort', 'Role/GetAll', { SkipCount: 0, MaxResultCount: 1000, ouId: [ouId], SearchKey: '', status: 1 })
  return items
}
