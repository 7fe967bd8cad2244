import { stored } from '@/platform'

export interface Environment {
  /** Base address of the tenant's sign-in host. */
  loginIP?: string
  /** Base address of the tenant's API gateway; every service prefix is appended to it. */
  baseIP?: string
  /** Base address of the tenant's picture storage. */
  pictrueIP?: string
  GrossMarginIP?: string
  version?: string
  iosUpdate?: string
}

/** The signed-in user, as the back end describes him. */
export interface UserInfo {
  id: number
  groupId: number
  groupCode: string
  ouId: number
  ouName: string
  ouCode: string
  userId: number
  userName: string
  userCode: string
  userType: number
  /** 1 head office, 2 store user, 3 supplier user, 5 customer user. */
  platformType: number
  versionType?: number
  /** Hours east of UTC. */
  timeZoneId: number
  countryId?: number
  employeeId?: number
  employeeCode?: string
  employeeName?: string
  phoneNumber?: string
  email?: string
  gravatar?: string
  applyScopeIds?: number[]
  userContacts?: UserContact[]
  /** Of a supplier user: whose goods he brings. */
  contactId?: number
  contact_name?: string
}

/** A shopping guide, as her own service knows her. */
export interface GuideRecord {
  id: number
  groupId: number
  ouId: number
  /** Her code as an employee. */
  userId: string
  employeeId: number
  employeeOuId: number
  isManager?: boolean
  wxName?: string
  wxAvatar?: string
  /** The first is the shop of her figures. */
  shopIdList?: number[]
  shopCodes?: string
  /** Her shop in the online mall, and the mall's address. */
  storeCode?: string
  mallUrl?: string
  /** "bs": her customers are kept by another member system. */
  externalCrmSystemCode?: string
  /** 1: she talks to customers in enterprise WeChat. */
  workModel?: number
}

export interface UserContact {
  contactId: number
  contactName?: string
  contactCode?: string
}

export interface CurrentShop {
  id: number
  name: string
  code: string
  shopWorkPropertyid?: number
  customerSupplierId?: number
  stockId?: number
  stockName?: string
  /** 0 a shop, else a warehouse. Only a shop that was picked from a list has it. */
  type?: number
}

export interface ContactDetail {
  id: number
  contactCode: string
  contactName: string
}

export type Row = Record<string, unknown>

/** One kind of data that is not yet complete, with all that its next page takes. */
export interface DownloadTask {
  portSetting: 'basicPort' | 'inventoryPort' | 'invrePort'
  method: string
  httpType: 'get' | 'post'
  httpParams: Row
  skipCount: number
  /** What tells the last rows before that place from others. */
  lastRows?: string[]
  /** When it began, by the server's clock; empty until the server has answered. */
  date: string
  stockId: number
  shopId: number
}

/** A download of master data: what runs, how far it is, and what is left after an interruption. */
export interface DownloadTasks {
  startTime: string
  endTime: string
  /** By kind; the total is null until it is known. */
  progressData: Record<string, { currentCount: number; totalCount: number | null }>
  progress: string
  /** 0 idle, 1 running, 2 finished. */
  status: number
  /** By kind. */
  tasks: Record<string, DownloadTask>
  /** For whom: nobody else goes on with it. */
  owner: string
  stocktakingDtlType: string
  stocktakingProgress: string
}

/** One list for each local table, for devices that show local rows without a database. */
export type TableRows = Record<string, Row[]>

const device = { in: 'local', until: 'removed' } as const
const signIn = { in: 'local', until: 'signOut' } as const

/** What the device keeps of its tenant, its user and his shop, each under its own name. */
export const kept = {
  apiUrl: stored<Environment>('apiUrl', device),
  /** The tenant's group code, as entered. */
  groupCodeInfo: stored<string>('groupCodeInfo', device),
  currentGroupInfo: stored<{ groupCode: string; groupName: string }>('currentGroupInfo', device),
  appLanguage: stored<string>('appLanguage', device),
  languageSelectKey: stored<string>('languageSelectKey', device),
  systemLanguages: stored<{ languageName: string; languageNameApp: string }[]>('systemLanguages', device),
  isPolicy: stored<boolean>('isPolicy', device),
  deviceName: stored<string>('deviceName', device),
  DBImitate: stored<TableRows>('DBImitate', device),

  /** The account that signed in last: the next sign-in offers it. */
  userTokenInfo: stored<{ username: string }>('userTokenInfo', device),
  userCode: stored<string>('userCode', device),
  /** The choice to be remembered, and when it was last confirmed (YYYY/MM/DD). */
  ssh: stored<boolean>('ssh', device),
  sshInfo: stored<{ username: string; valid: string }>('sshInfo', signIn),
  USER_LOGOUT: stored<boolean>('USER_LOGOUT', device),

  token: stored<string>('token', signIn),
  /** "Bearer " and the token. */
  aliToken: stored<string>('aliToken', signIn),
  Token_FRESH_FLAG: stored<string>('Token_FRESH_FLAG', signIn),
  /** When the token expires: a point in time, since timers stop while a handheld sleeps. */
  TOKEN_FRESHTIME: stored<number>('TOKEN_FRESHTIME', signIn),
  /** Somebody has just signed in: the launcher has not seen it yet. */
  loginFlag: stored<boolean>('loginFlag', { in: 'session', until: 'signOut' }),
  USER_INFO: stored<UserInfo>('USER_INFO', signIn),
  onlyRoomService: stored<boolean>('onlyRoomService', signIn),
  ouId: stored<number>('ouId', signIn),
  ouName: stored<string>('ouName', signIn),
  userId: stored<number>('userId', signIn),
  userName: stored<string>('userName', signIn),
  platformType: stored<number>('platformType', signIn),
  /** The country code of the organisation's mobile numbers. */
  moblieAreaCode: stored<string>('moblieAreaCode', signIn),

  CurrentShop: stored<CurrentShop>('CurrentShop', signIn),
  CurrentShopID: stored<number>('CurrentShopID', signIn),
  CurrentShopName: stored<string>('CurrentShopName', signIn),
  CurrentShopOuMember: stored<number>('CurrentShopOuMember', signIn),
  MemberCenterOuID: stored<number>('MemberCenterOuID', signIn),
  CurrentShopOuMemberName: stored<string>('CurrentShopOuMemberName', signIn),
  /** The back end has said so: there is nothing to choose. */
  hasNoShop: stored<boolean>('hasNoShop', signIn),
  ContactDetail: stored<ContactDetail>('ContactDetail', signIn),
  posLogin: stored<Record<string, unknown>>('posLogin', signIn),
  /** Counter, shift and cashier that a store user has chosen for himself: the till's sign-in begins with them. */
  CurrentCashier: stored<{ id: number; counterName: string }>('CurrentCashier', signIn),
  CurrentClass: stored<{ classCode: string; className: string }>('CurrentClass', signIn),
  Currentcashierp: stored<{ id: number; employeeName: string }>('Currentcashierp', signIn),
  /** Who the cashier at the till is, for the guide service. */
  CrmWxToken: stored<string>('CrmWxToken', signIn),

  /** The guide's own sign-in, and what replaces it where the chain has another. */
  Authorization: stored<string>('Authorization', signIn),
  newminiauthorization: stored<string>('newminiauthorization', signIn),
  guiderMess: stored<GuideRecord>('guiderMess', signIn),
}
