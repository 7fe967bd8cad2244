/** What the app keeps on the device. */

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

declare module '@/platform/storage' {
  interface StorageKeys {
    apiUrl: Environment
    /** The tenant's group code, as entered. */
    groupCodeInfo: string
    currentGroupInfo: { groupCode: string; groupName: string }
    /** The remembered account. The device keeps a refresh token for it, never a password. */
    userTokenInfo: { username: string }
    userCode: string
    token: string
    /** "Bearer " and the token. */
    aliToken: string
    Token_FRESH_FLAG: string
    /** When the token expires: a point in time, since timers stop while a handheld sleeps. */
    TOKEN_FRESHTIME: number
    USER_LOGOUT: boolean
    /** The choice to be remembered, and when it was last confirmed (YYYY/MM/DD). */
    ssh: boolean
    sshInfo: { username: string; valid: string }
    isPolicy: boolean
    USER_INFO: UserInfo
    onlyRoomService: boolean
    ouId: number
    ouName: string
    userId: number
    userName: string
    platformType: number
    loginFlag: boolean
    systemLanguages: { languageName: string; languageNameApp: string }[]
    currentVersion: string
    CurrentShop: CurrentShop
    CurrentShopID: number
    CurrentShopName: string
    CurrentShopOuMember: number
    MemberCenterOuID: number
    CurrentShopOuMemberName: string
    ContactDetail: ContactDetail
    /** The guide's own sign-in, and what replaces it where the chain has another. */
    Authorization: string
    newminiauthorization: string
    guiderMess: { mallUrl?: string }
    posLogin: Record<string, unknown>
    RoomServiceParams: unknown
    CurrentCashier: unknown
    Currentcashierp: unknown
    CurrentClass: unknown
    vipInfo: unknown
    deviceName: string
    systemBarHeight: number
    DBImitate: TableRows
    downLoadTaskCache: DownloadTasks
  }
}
