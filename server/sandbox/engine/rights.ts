import { refuse } from '../service'
import type { Account } from '../world/people'

const actions = {
  Create: '新增',
  Update: '修改',
  Delete: '删除',
  DeleteDtl: '删除明细',
  Send: '送审',
  AntiSend: '反送审',
  Audit: '审核',
  AntiAudit: '反审核',
  Circulation: '流转',
  Print: '打印',
  Price: '查看单价',
  Money: '查看金额',
  Discount: '查看折扣',
  SettlementPrice: '查看结算价',
  RetailPrice: '查看零售价',
  bookQty: '查看账面数量',
  ProfitDashboard: '查看毛利',
  RetailTreaSureoutBoundReview: '出库复核',
  Retrieval: '取回',
  Cancel: '作废',
  Stop: '终止',
  JoinQuery: '联查',
}
export type Action = keyof typeof actions

/** Only the head office passes and ends the chain's own documents. */
const chainDocuments = [
  'ShopDecorateApplyForm',
  'ShopDecoratePlanForm',
  'ShopDecorateAcceptanceForm',
  'PreOpeningShop',
  'goodsProductApprove',
]
const passedAbove = Object.fromEntries(
  chainDocuments.map((page): [string, Action[]] => [page, ['Audit', 'AntiAudit', 'Cancel', 'Stop']]),
)

const manager = {
  ...passedAbove,
  everywhere: ['AntiAudit', 'SettlementPrice', 'Discount', 'ProfitDashboard'],
  applicationForAllocation: ['Audit', 'Circulation'],
  disabilityReturnApplication: ['Audit', 'Circulation'],
  otherOutOfStockApply: ['Audit', 'Circulation'],
  otherApplication: ['Audit', 'Circulation'],
  materialReq: ['Audit'],
  stPropApplicationForm: ['Audit'],
  storeDecorationReqOrder: ['Audit'],
  newProductOrder: ['Audit'],
  buyOutBill: ['Audit', 'Circulation'],
  purchaseOrder: ['Audit'],
  onlyCode: ['Update'],
  shopExpense: ['Audit'],
  scExpenseSettlementMonthManagement: ['Audit'],
} satisfies Partial<Record<string, Action[]>>

/** What each role may not do or see: everywhere, and on single pages. Other roles may do nothing. */
const withheld: Record<string, Partial<Record<string, Action[]>>> = {
  office: {},
  chain: {},
  area: { ...passedAbove, everywhere: ['SettlementPrice'], applicationForAllocation: ['Circulation'] },
  manager,
  // Clerks may not audit, because the writer of a bill must not pass it.
  clerk: {
    ...manager,
    everywhere: [...manager.everywhere, 'Audit'],
    // Clerks count blindly, so the expected quantity stays hidden.
    stocktakingOrder: ['bookQty'],
  },
  customer: { everywhere: ['Audit', 'AntiAudit', 'Delete', 'SettlementPrice', 'ProfitDashboard', 'bookQty'] },
  supplier: { everywhere: ['Audit', 'AntiAudit', 'RetailPrice', 'ProfitDashboard'] },
}

/** Users with pages of their own may do everything there, and nothing elsewhere. */
const pages: Record<string, string[]> = { rooms: ['stockPrepOrder', 'replenishmentList', 'returnStockOrder'] }

/** What a user may do and see on a page. */
export function rightsOf(user: Account, pageKey: string) {
  const [role] = user.roleCodes
  const { everywhere = [], [pageKey]: here = [] } = withheld[role] ?? {}
  const isKnown = role in withheld || !!pages[role]?.includes(pageKey)
  const lacking: string[] = [...everywhere, ...here, ...(user.lacks ?? [])]
  return Object.fromEntries(Object.keys(actions).map((action) => [action, isKnown && !lacking.includes(action)]))
}

const steps: Action[] = ['Send', 'AntiSend', 'Audit', 'AntiAudit']
const billRights: Action[] = ['Create', 'Update', 'Delete', ...steps, 'Print']
const usualRights: Action[] = [...billRights, 'Price', 'Money', 'Discount', 'SettlementPrice', 'RetailPrice']
const chainRights: Action[] = [...billRights, 'Retrieval', 'Cancel', 'Stop', 'JoinQuery']
/** The rights that a page has by name, where they aren't the usual ones. */
const rightsByPage: Partial<Record<string, Action[]>> = {
  MPOS: [],
  POSCashRegister: [],
  groupPurchase: [],
  quickSettings: [],
  onlyCode: [],
  customerApplication: [],
  custCancellingApplyPage: [],
  shopApplication: [],
  cancellingApplyPage: [],
  PreOpeningShop: ['Delete'],
  ShopDecorateApplyForm: chainRights,
  ShopDecoratePlanForm: chainRights,
  ShopDecorateAcceptanceForm: chainRights,
  materialReq: ['Update', 'Delete', ...steps],
  stPropApplicationForm: ['Update', 'Delete', ...steps],
  storeDecorationReqOrder: ['Create', 'Update', 'Delete', 'Send', 'Audit'],
  repairBill: ['Create', 'Update', 'Delete', 'Send', 'Audit'],
  shopExpense: steps,
  otherOutOfStockApply: billRights,
  otherOuthousingReceipts: billRights,
  otherApplication: billRights,
  otherWarehousingReceipts: billRights,
  disabilityReturnApplication: [...usualRights, 'Circulation'],
  stocktakingOrder: [...usualRights, 'DeleteDtl', 'bookQty'],
  soldOutStock: [...usualRights, 'RetailTreaSureoutBoundReview'],
  ProductAnalysis: ['ProfitDashboard'],
}

/** The service's rights for a page. Rights without a name on that page are only listed if refused. */
export const listedRights = (user: Account, pageKey: string) =>
  Object.fromEntries(
    Object.entries(rightsOf(user, pageKey)).filter(
      ([action, holds]) => !holds || (rightsByPage[pageKey] ?? usualRights).includes(action as Action),
    ),
  )

/** Whether the user lacks a right on all pages. Goods are chosen on many pages, and none may show withheld data. */
export const isKeptFrom = ({ roleCodes: [role], lacks }: Account, action: Action) =>
  !!withheld[role]?.everywhere?.includes(action) || !!lacks?.includes(action)

export function mustHave(user: Account, pageKey: string, action: Action) {
  if (!rightsOf(user, pageKey)[action]) refuse(`您没有${actions[action]}权限`)
}
