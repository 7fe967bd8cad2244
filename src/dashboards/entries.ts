import { call, rowsFrom } from '@/api'
import { chainPageAddress } from '@/chain'
import { functionsOf, type ModuleNode } from '@/components'
import { pages, stored, toast } from '@/platform'

/** The codes of the functions that the user has. Groups of functions aren't included. */
export async function grantedCodes() {
  const tree = rowsFrom(
    await call.get<ModuleNode[]>(
      'basicPort',
      'ModuleManagement/GetModulesTree',
      { IsApp: 2, SystemId: 22 },
      { unwrap: 'body', quiet: true },
    ),
  )
  return new Set(tree.flatMap(functionsOf).map(({ moduleCode }) => moduleCode))
}

/** Which of these entries the user has, by the module that grants each. */
export const flagsOf = <Flag extends string>(codes: Record<Flag, string>, granted: ReadonlySet<string>) =>
  Object.fromEntries(Object.entries<string>(codes).map(([flag, code]) => [flag, granted.has(code)])) as Record<
    Flag,
    boolean
  >

/** The entries that the role dashboards pass on to the lists that they open. */
const entryCodes = {
  isHaveMilk: 'CoreMilkPowderFollow',
  isHaveLinFenXi: 'appRetailAnlyize',
  isHaveChuHuoData: 'customerShipMentData',
  isShowReconciliationJiTuan: 'payCustomerStatement',
  isShowGoodsJiTuan: 'receiptConfirmMobile',
  isShowListJiTuan: 'finicalServiceList',
  coreMilkAppSalesMan: 'coreMilkAppSalesMan',
  retailAnalysisSalesPerson: 'retailAnalysisSalesPerson',
  isShowReconciliation: 'confirmGoodsBusiness',
  isShowGoods: 'salesCustomerReconciliationSaleMan',
  isShowList: 'serviceListSaleMan',
}
type Entries = Partial<Record<keyof typeof entryCodes, boolean>>
const isHaveKivoThreePermission = stored<Entries>('isHaveKivoThreePermission', {
  in: 'session',
  until: 'signOut',
})

/** If the rights can't be loaded, the user has none of these entries. */
export const learnEntries = async () =>
  isHaveKivoThreePermission.set(
    await grantedCodes().then(
      (granted) => flagsOf(entryCodes, granted),
      () => ({}),
    ),
  )
export const mayEnter = (entry: keyof Entries) => !!isHaveKivoThreePermission.get()?.[entry]

/** Opens an address if the user has the right to it, and otherwise says so. */
export function enter(isAllowed: boolean | undefined, address: string | (() => string)) {
  if (!isAllowed) return void toast('暂无权限')
  void pages.openOwn(typeof address === 'string' ? address : address())
}

/** One of the chain's pages about an organisation. */
export const pageOfOu = (
  page: string,
  { ouId, ouName }: { ouId?: number | string; ouName?: string },
  more: { role?: number } = {},
) => chainPageAddress(page, { ouId, ouName, ...more })
