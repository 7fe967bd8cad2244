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

/** The signed-in user, as the back end describes them. */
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
  applyScopeIds?: number[] | null
  userContacts?: UserContact[] | null
  /** For a supplier's user: the supplier. */
  contactId?: number
  contact_name?: string
}

/** A shopping guide, as the guide service knows them. */
export interface GuideRecord {
  id: number
  groupId: number
  ouId: number
  /** The guide's employee code. */
  userId: string
  employeeId: number
  employeeOuId: number
  isManager?: boolean
  wxName?: string
  wxAvatar?: string
  /** The first one is the shop for which the guide's figures are shown. */
  shopIdList?: number[] | null
  shopCodes?: string
  /** The guide's shop in the online mall, and the mall's address. */
  storeCode?: string
  mallUrl?: string
  /** "bs": the guide's customers are in another member system. */
  externalCrmSystemCode?: string
  /** 1: the guide talks to customers in enterprise WeChat. */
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
  /** 0 for a shop, otherwise a warehouse. Missing for a shop that wasn't picked from a list. */
  type?: number
}

export interface ContactDetail {
  id: number
  contactCode: string
  contactName: string
}

export type Row = Record<string, unknown>

/** One kind of data that isn't complete yet, with everything needed to request its next page. */
export interface DownloadTask {
  portSetting: 'basicPort' | 'inventoryPort' | 'invrePort'
  method: string
  httpType: 'get' | 'post'
  httpParams: Row
  skipCount: number
  /** Identifies the last rows before that position. */
  lastRows?: string[]
  /** Orders whose lines couldn't be loaded. */
  missing?: { id: number; billCode: string }[]
  /** When the download began, by the server's clock; empty until the server has answered. */
  date: string
  stockId: number
  shopId: number
}

/** A download of master data: what is running, its progress, and what is left after an interruption. */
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
  /** The user who started the download. Nobody else can continue it. */
  owner: string
  stocktakingDtlType: string
  stocktakingProgress: string
}

type TillIds = 'organizationID' | 'shopID' | 'stockID' | 'opAreaId' | 'counterId' | 'employeeTypeID' | 'shiftsId'
/** Where a till is signed in, and who is at it. `till()` of the till also reads what earlier versions have stored. */
export type TillLogin = Partial<
  Record<TillIds, number | ''> &
    Record<
      | 'organizationName'
      | 'organizationalCode'
      | 'organizationCode'
      | 'shopName'
      | 'shopCode'
      | 'opAreaCode'
      | 'counterName'
      | 'employeeTypeName'
      | 'employeeTypeCode'
      | 'shifts'
      | 'shiftsName'
      | 'signedInOn'
      | 'terminalNo'
      | 'allinpayTerminalNumber'
      // The gateway for several wallets is sent these two. No sign-in fills them.
      | 'posTerminalNo'
      | 'posBranchNo',
      string
    >
>

/** One list for each local table, for devices that show local rows without a database. */
export type TableRows = Record<string, Row[]>

const device = { in: 'local', until: 'removed' } as const
const signIn = { in: 'local', until: 'signOut' } as const

/** Data that the device stores about its tenant, the user and the user's shop, each under its own name. */
export const kept = {
  apiUrl: stored<Environment>('apiUrl', device),
  /** The tenant's group code, as entered. */
  groupCodeInfo: stored<string>('groupCodeInfo', device),
  currentGroupInfo: stored<{ groupCode: string; groupName: string }>('currentGroupInfo', device),
  appLanguage: stored<string>('appLanguage', device),
  languageSelectKey: stored<string>('languageSelectKey', device),
  systemLanguages: stored<{ languageName: string; languageNameApp: string }[]>('systemLanguages', device),
  isPolicy: stored<boolean>('isPolicy', device),
  DBImitate: stored<TableRows>('DBImitate', device),

  /** The last account: the next sign-in suggests it. */
  userTokenInfo: stored<{ username: string }>('userTokenInfo', device),
  userCode: stored<string>('userCode', device),
  /** Whether the user wants to be remembered, and when that was last confirmed (YYYY/MM/DD). */
  ssh: stored<boolean>('ssh', device),
  sshInfo: stored<{ username: string; valid: string }>('sshInfo', signIn),
  USER_LOGOUT: stored<boolean>('USER_LOGOUT', device),

  token: stored<string>('token', signIn),
  /** "Bearer " and the token. */
  aliToken: stored<string>('aliToken', signIn),
  Token_FRESH_FLAG: stored<string>('Token_FRESH_FLAG', signIn),
  /** When the token expires: a timestamp, since timers stop while a handheld sleeps. */
  TOKEN_FRESHTIME: stored<number>('TOKEN_FRESHTIME', signIn),
  /** Somebody has just signed in, and the launcher hasn't handled it yet. */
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
  /** The back end says that there is no shop to choose. */
  hasNoShop: stored<boolean>('hasNoShop', signIn),
  ContactDetail: stored<ContactDetail>('ContactDetail', signIn),
  posLogin: stored<TillLogin>('posLogin', signIn),
  /** Counter, shift and cashier that a store user has chosen: the till's sign-in suggests them. */
  CurrentCashier: stored<{ id: number; counterName: string }>('CurrentCashier', signIn),
  CurrentClass: stored<{ classCode: string; className: string }>('CurrentClass', signIn),
  Currentcashierp: stored<{ id: number; employeeName: string }>('Currentcashierp', signIn),
  /** The cashier's token for the guide service. */
  CrmWxToken: stored<string>('CrmWxToken', signIn),

  /** The guide's tokens: the usual one, and the one that replaces it in some chains. */
  Authorization: stored<string>('Authorization', signIn),
  newminiauthorization: stored<string>('newminiauthorization', signIn),
  guiderMess: stored<GuideRecord>('guiderMess', signIn),
}
