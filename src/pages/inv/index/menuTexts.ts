/** One line for each function: what one does there. */
export const descriptions: Record<string, string> = {
  applicationForAllocationForShopTools: '向其他仓库要货',
  listOfRequirementsForShopTools: '门店要货',
  returnInvoiceForShopTools: '门店退货',
  disabilityReturnApplicationForShopTools: '退回残次商品',
  transferOutOfStockForShopTools: '发货到其他仓库',
  transferReceiptForShopTools: '收货并核对数量',
  stocktakingOrderForShopTools: '清点库存',
  storeBackWarehouseManagementForShopTools: '前店与后仓移货',
  backWarehouseRecordQueryForShopTools: '核对移货记录',
  rearCompartmentSettingsForShopTools: '本机属于前店或后仓',
}

/** The language keys of the group titles, by group. */
export const groupKeys: Record<string, string> = {
  applyForShopTools: 'apply',
  inForShopTools: 'inStock',
  outForShopTools: 'outStock',
  invForShopTools: 'inventory',
  allChannelsForShopTools: 'allChannels',
}
