import { ouFilter, type MasterListKind, type MasterQuery } from '@/masterData'
import { identities } from './identities'

interface Query extends MasterQuery {
  searchKey: string
  ouId: number[]
  userCode: string
  displayName: string
  /** 0 for users of every type. */
  userType: number
}

export interface ListedUser {
  id: number
  ouId: number
  userCode: string
  displayName: string
  userType: number
  phoneNumber?: string
  status: number
  statusTValue: string
}

export const users: MasterListKind<Query, ListedUser> = {
  manager: 'User',
  method: 'GetAll',
  routeName: 'user',
  record: 'pages/BasicData/BasicMoudle/UserData/userDataDetail',
  nameField: 'displayName',
  searchField: 'searchKey',
  sureDelete: ['sureDeleteUser', '确定是否删除该用户资料'],
  query: ({ ouId, ouName }) => ({
    searchKey: '',
    ouId: [ouId],
    userCode: '',
    displayName: '',
    ouName,
    sorting: '',
    userType: 0,
  }),
  filters: [
    ouFilter<Query>('ouId', {}),
    { kind: 'choice', label: ['identityType', '身份类型'], field: 'userType', options: identities },
  ],
}
