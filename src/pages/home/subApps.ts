/** A sub-app's place on the launcher. */
export interface SubApp {
  applyName: string
  goToUrl: string
  /** Must stand at the top of the user's module tree. */
  systemCode: string
  LanguageKey?: string
  systemId: number
}

const subApp = (
  systemId: number,
  systemCode: string,
  LanguageKey: string | undefined,
  applyName: string,
  goToUrl: string,
): SubApp => ({ applyName, goToUrl, systemCode, LanguageKey, systemId })

/** In the order of their tiles. BI is not among them: it has its place in the tab bar. */
export const functionArray: SubApp[] = [
  subApp(23, 'MPOS', 'POS', 'POS', '/pages/mobilePOS/login/login'),
  subApp(22, 'ShopTools', 'ShopKey', '店务', '/pages/inv/index/index'),
  subApp(36, 'Accounting', 'AccountKey', '财务', '/pages/financial/index/index'),
  subApp(37, 'Report', 'search', '查询', '/pages/Report/index/index'),
  subApp(20, 'guider', 'ShoppingGuide', '导购', '/pages/guider/login/login'),
  subApp(35, 'WholesaleApp', 'prohit06', '批发', '/pages/WholesaleApp/index/index'),
  subApp(35, 'APP-StoreTerminal', 'Storeerminal', '店铺终端', '/pages/StoreTerminal/index'),
  subApp(35, 'APP-BasicData', undefined, '资料', '/pages/BasicData/index'),
  subApp(38, 'supplyChainApp', 'SCM', '供应链', '/pages/supplyChain/index/index'),
  subApp(46, 'quickSettings', undefined, '运营参数', '/pages/OperatingParameter/OperatingParameter'),
]

/** Offered until the user has chosen common functions. */
export const fallbackFunctions = [
  { pluginCode: 'MPOS', pluginName: 'POS收银', id: 3682 },
  { pluginCode: 'applicationForAllocationForShopTools', pluginName: '调拨申请单', id: 3466 },
  { pluginCode: 'transferOutOfStockForShopTools', pluginName: '调拨出库单', id: 3478 },
  { pluginCode: 'transferReceiptForShopTools', pluginName: '调拨入库单', id: 3476 },
  { pluginCode: 'stocktakingOrderForShopTools', pluginName: '盘点单', id: 3479 },
]
