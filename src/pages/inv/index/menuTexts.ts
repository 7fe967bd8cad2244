/** One line for each function: what one does there. */
export const descriptions: Record<string, string> = {
  applicationForAllocationForShopTools: '向其他仓库要货',
  listOfRequirementsForShopTools: '门店要货',
  returnInvoiceForShopTools: '门店退货',
  disabilityReturnApplicationForShopTools: '退回残次商品',
  otherApplicationForShopTools: '申请其它入库',
  otherOutOfStockApplyForShopTools: '申请其它出库',
  demandForecastForShopTools: '新品首次铺货',
  procurementOrderForShopTools: '补足畅销商品',
  buyOutOrderForShopTools: '买断方案内的商品',
  otherWarehousingReceiptsForShopTools: '调拨以外的入库',
  otherOuthousingReceiptsForShopTools: '调拨以外的出库',
  inboundScanningForShopTools: '按单扫描入库',
  outboundScanningForShopTools: '按单扫描出库',
  priceInventoryInquiryForShopTools: '扫码查价格和库存',
  allChannelsInvoiceReviewForShopTools: '复核并发出线上订单',
  transferOutOfStockForShopTools: '发货到其他仓库',
  transferReceiptForShopTools: '收货并核对数量',
  receiveAndInspectForShopTools: '按波次和箱收货',
  pickUpOrderForShopTools: '把拣好的商品装箱',
  stocktakingOrderForShopTools: '清点库存',
  batchInventoryForShopTools: '批次、有效期和库存',
  storageLocationBindingForShopTools: '商品放在哪个储位',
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
