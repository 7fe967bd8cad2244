import type { Shop } from './shops'

/** A start page that the chain has made for a role. */
export type Home = 'provinceManager' | 'groupSaleMan' | 'salesMan' | 'templeteOne' | 'storeManager' | 'shopEmployee'

/** Somebody who can sign in. */
export interface Account {
  login: string
  password: string
  title: string
  userId: number
  userName: string
  userCode: string
  phoneNumber: string
  /** 1 head office, 2 store user, 3 supplier user, 5 customer user. */
  platformType: 1 | 2 | 3 | 5
  /** 1 employee, 2 customer, 3 supplier, 5 employee and customer. */
  userType: number
  employeeId: number
  ouId: number
  shopIds: Shop['id'][]
  /** The warehouses for which a store user works without a shop. Shops and warehouses are numbered apart. */
  stockIds?: number[]
  userContacts: { contactId: number; contactName: string; contactCode: string }[]
  /** The supplier for whom a supplier user works. */
  contactId?: number
  contact_name?: string
  /** The systems in the user's menu, if not all. */
  onlySystems?: number[]
  /** The user's scopes, if they aren't the usual ones: 7 the app, 8 BI, 10 rooms. */
  scopes?: number[]
  /** Sub-apps and functions that are missing in the user's menu, by their codes. */
  without?: string[]
  /** Single functions that the user has, although their system is missing in the menu. */
  alsoFinds?: string[]
  /** The user begins with the chain's own menus. */
  hasChainMenus?: boolean
  /** The homes that the chain has given the user; the first one opens. */
  homes?: Home[]
  /** 0 means that the user can't sign in. */
  status: number
  /** The user's roles. The first one decides what the user may do. */
  roleCodes: string[]
  /** Rights that the role has and this user hasn't. */
  lacks?: string[]
  /** 2 in a small chain, which has one organisation; otherwise 1. */
  versionType?: number
  /** The record as it was saved, including fields that only the user's page uses, but without the password. */
  sent?: Record<string, unknown>
  gravatar: string
  language: string
  /** The order of the systems on the launcher, as the user left it. */
  systems?: number[]
}

const userTypes = { 1: 1, 2: 1, 3: 3, 5: 2 } as const

const person = (
  userId: number,
  code: string,
  title: string,
  userName: string,
  platformType: Account['platformType'],
  more: Partial<Account> = {},
): Account => ({
  login: `${code}@demo.com`,
  password: 'demo1234',
  title,
  userId,
  userName,
  userCode: code,
  phoneNumber: `1380013800${userId - 100}`,
  platformType,
  userType: userTypes[platformType],
  employeeId: userId + 900,
  ouId: 3,
  shopIds: [],
  userContacts: [],
  gravatar: '',
  language: 'zh-Hans',
  status: 1,
  roleCodes: [code],
  ...more,
})

/** 资料 (master data), which only the head office maintains. */
const masterData = 'APP-BasicData'
/** The choice of styles, which only the head office makes. */
const styleSelection = 'styleSelection'
/** Functions that show what a shop earns, which not everybody in it may see. */
const margins = ['SalesMargin', 'salesMarginOrg', 'biStoreProfitReport', 'retail_gros_profit_analysis', 'GrossMargin']
/** The overview of all members. Shops may only see their own members. */
const members = 'memberOverview'
/** Functions to confirm goods that arrive at wholesale customers, which don't concern shops. */
const receipts = ['receiptConfirmMobile', 'confirmGoodsBusiness']

/** The functions that each role lacks, and its systems if it doesn't have all. New accounts get their role's menu. */
const menusByRole: Record<string, Pick<Account, 'without' | 'onlySystems' | 'alsoFinds'>> = {
  office: {},
  manager: { without: ['chainHome', masterData, members, styleSelection, ...margins, ...receipts] },
  area: { without: ['chainHome', masterData, members, styleSelection, 'GrossMargin', ...receipts] },
  // Clerks use this report to tell customers which shop has a size that their own shop lacks.
  clerk: { onlySystems: [22, 23], alsoFinds: ['availableInventoryReport'] },
  customer: { without: [masterData, members, ...margins, 'confirmGoodsBusiness', 'guider', 'supplyChainApp', 'chain'] },
  supplier: { onlySystems: [38] },
}
/** Somebody without a role is given what a clerk has. */
export const menusOfRole = (role = 'clerk') => {
  const { without = [], onlySystems, alsoFinds } = menusByRole[role] ?? menusByRole.clerk
  return { without: [...without], onlySystems, alsoFinds }
}

export const accounts = (): Account[] => [
  person(101, 'office', '总部', '张文', 1),
  person(102, 'manager', '店长', '李敏', 2, {
    shopIds: [11],
    ...menusOfRole('manager'),
  }),
  person(103, 'area', '区域经理', '王强', 2, {
    shopIds: [11, 12, 13],
    stockIds: [11],
    ...menusOfRole('area'),
  }),
  person(104, 'customer', '加盟客户', '陈晨', 5, {
    ...menusOfRole('customer'),
    userContacts: [
      { contactId: 501, contactName: '晨光服饰商行', contactCode: 'KH501' },
      { contactId: 502, contactName: '晨光二店', contactCode: 'KH502' },
    ],
  }),
  person(106, 'chain', '连锁总部', '周岚', 1, {
    hasChainMenus: true,
    homes: ['provinceManager', 'groupSaleMan', 'salesMan', 'templeteOne', 'storeManager', 'shopEmployee'],
  }),
  person(107, 'keeper', '连锁店长', '罗敏', 2, {
    hasChainMenus: true,
    homes: ['storeManager', 'shopEmployee'],
    shopIds: [12, 13],
    ...menusOfRole('manager'),
    roleCodes: ['manager'],
  }),
  person(108, 'buyer', '买手', '顾宁', 1, {
    onlySystems: [60],
    without: ['chainHome', 'chainApplications', 'chainPages'],
  }),
  person(109, 'rooms', '客房服务', '方洁', 1, { scopes: [7, 10], onlySystems: [62] }),
  // Sells and counts, and manages nothing.
  person(111, 'clerk', '店员', '林晓', 2, {
    employeeId: 1011,
    phoneNumber: '13800138011',
    shopIds: [11],
    ...menusOfRole('clerk'),
    roleCodes: ['clerk'],
  }),
  person(112, 'guide', '导购', '孙悦', 2, {
    employeeId: 1012,
    phoneNumber: '13800138012',
    shopIds: [11],
    onlySystems: [20, 22],
    roleCodes: ['clerk'],
  }),
  // Works in no shop, but in a warehouse whose number is also that of a shop.
  person(113, 'stock', '仓管', '钱进', 2, {
    employeeId: 1017,
    phoneNumber: '13800138013',
    stockIds: [11],
    ...menusOfRole('manager'),
    roleCodes: ['manager'],
  }),
  // Runs a shop of the retailer's for a share of its profit, and works for nobody.
  person(110, 'partner', '合伙人', '方远', 2, {
    employeeId: 0,
    phoneNumber: '13800138010',
    shopIds: [13],
    without: [
      masterData,
      members,
      styleSelection,
      'GrossMargin',
      ...receipts,
      'MPOS',
      'guider',
      'supplyChainApp',
      'chain',
    ],
    roleCodes: ['manager'],
  }),
  person(105, 'supplier', '供应商', '沈岚', 3, {
    contactId: 601,
    contact_name: '华美制衣',
    ...menusOfRole('supplier'),
  }),
]
