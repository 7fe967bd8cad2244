import { call, rowsFrom } from '@/api'
import { serverTime } from '@/common'
import type { MasterRecord, MasterRecordKind, RolesOfUser } from '@/masterData'
import { kept } from '@/store'
import { terminalsOf } from './identities'
import { users } from './userList'
import { userRows } from './userRows'

export interface Role extends Record<string, unknown> {
  roleCode: string
  displayName: string
}
export interface User extends MasterRecord, RolesOfUser {
  userCode: string
  displayName: string
  ouName?: string
  /** The chain's part of its users' account names, and the whole account name. */
  domainName?: string
  'form.account'?: string
  userGroupId?: number | ''
  userGroupId_UserGroupName?: unknown
  /** The typed password: the back end never returns a stored one. */
  password?: string
  endPassword?: string
  userType: number | ''
  applyscope: number[]
  phoneNumber: string
  moblieAreaCode: string
  email?: string
  employeeId?: number | ''
  employeeName?: unknown
  contactId?: number
  contact_name?: unknown
  /** The roles whose names are known. */
  'form.roles': Role[]
}

/** A user record has only the codes of its roles. */
async function namesOfRoles({ roleCodes, ouId }: Pick<User, 'roleCodes' | 'ouId'>): Promise<Role[]> {
  if (!roleCodes?.length) return []
  try {
    const asked = { SkipCount: 0, MaxResultCount: 1000, ouId: [ouId], SearchKey: '', status: 1 }
    return rowsFrom<Role>(await call.post('basicPort', 'Role/GetAll', asked, { quiet: true }))
  } catch {
    // Without the names, the codes still identify the roles.
    return []
  }
}

export const user: MasterRecordKind<User> = {
  list: users,
  codeField: 'userCode',
  nameField: 'displayName',
  ouField: 'ouId',
  isSentWhole: true,
  blank: () => ({
    userCode: '',
    password: '',
    endPassword: '',
    displayName: '',
    moblieAreaCode: '',
    phoneNumber: '',
    email: '',
    userGroupId: '',
    ouId: Number(kept.ouId.get()),
    status: 1,
    userType: '',
    languageId: 0,
    isReg: false,
    remark: '',
    roleCodes: [],
    effectiveStart: '',
    effectiveEnd: '',
    applyscope: [1],
    createdTime: '',
    createdBy: '',
    modifiedTime: '',
    modifiedBy: '',
    isMaster: false,
    userId: '',
    employeeName: '',
    updatePassWord: false,
    passwordStrength: 0,
    id: 0,
  }),
  alsoSent: ['employeeId', 'employeeCode', 'contactId', 'contact_code', 'contact_name'],
  shownFields: () => ({ ouName: kept.ouName.get() ?? '', 'form.roles': [] }),
  async load(id) {
    const storedUser = await call.get<User>('basicPort', 'User/Get', { id })
    const isOurs = storedUser.ouId === Number(kept.ouId.get())
    const userFields = {
      ...storedUser,
      applyscope: (storedUser.applyscope ?? []).map(Number),
      roleCodes: storedUser.roleCodes ?? undefined,
    }
    return {
      ...userFields,
      password: '',
      endPassword: '',
      ouName: storedUser.ouName ?? (isOurs ? kept.ouName.get() : ''),
      'form.roles': await namesOfRoles(userFields),
      'form.account': storedUser.domainName ? `${storedUser.userCode}@${storedUser.domainName}` : '',
    }
  },
  /** Sends a password only if one was typed. Each save extends the time for which the user can sign in to five more years. */
  gather({ password, endPassword, userType, applyscope }) {
    const now = serverTime()
    return {
      ...(password ? { password, endPassword } : { password: undefined, endPassword: undefined }),
      updatePassWord: !!password,
      applyscope: terminalsOf(userType)
        .map(({ value }) => value)
        .filter((value) => applyscope.includes(value)),
      effectiveStart: now,
      effectiveEnd: new Date(now.getFullYear() + 5, 11, 31),
    }
  },
  rows: userRows,
}
