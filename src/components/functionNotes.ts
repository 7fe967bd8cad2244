import type { Text } from '@/api'

/**
 * A line about each function, by the code of its entry, for menus that have room for it. Translated in the pack of store
 * affairs.
 */
export const functionNotes: Record<string, Text> = {
  applicationForAllocationForShopTools: ['applicationForAllocationHint', '向其他仓库要货'],
  listOfRequirementsForShopTools: ['listOfRequirementsHint', '向总仓要货'],
  returnInvoiceForShopTools: ['returnInvoiceHint', '门店退货'],
  disabilityReturnApplicationForShopTools: ['disabilityReturnApplicationHint', '退回残次商品'],
  otherApplicationForShopTools: ['otherApplicationHint', '申请其它入库'],
  otherOutOfStockApplyForShopTools: ['otherOutOfStockApplyHint', '申请报损、领用'],
  demandForecastForShopTools: ['demandForecastHint', '新品首次铺货'],
  procurementOrderForShopTools: ['procurementOrderHint', '补足畅销商品'],
  buyOutOrderForShopTools: ['buyOutOrderHint', '买断方案内的商品'],
  otherWarehousingReceiptsForShopTools: ['otherWarehousingReceiptsHint', '调拨以外的入库'],
  otherOuthousingReceiptsForShopTools: ['otherOuthousingReceiptsHint', '报损、领用等出库'],
  inboundScanningForShopTools: ['inboundScanningHint', '按单扫描入库'],
  outboundScanningForShopTools: ['outboundScanningHint', '按单扫描出库'],
  priceInventoryInquiryForShopTools: ['priceInventoryInquiryHint', '扫码查价格和库存'],
  allChannelsInvoiceReviewForShopTools: ['allChannelsInvoiceReviewHint', '复核并发出线上订单'],
  transferOutOfStockForShopTools: ['transferOutOfStockHint', '发货到其他仓库'],
  transferReceiptForShopTools: ['transferReceiptHint', '收货并核对数量'],
  receiveAndInspectForShopTools: ['receiveAndInspectHint', '按波次和箱收货'],
  pickUpOrderForShopTools: ['pickUpOrderHint', '把拣好的商品装箱'],
  stocktakingOrderForShopTools: ['stocktakingOrderHint', '清点库存'],
  batchInventoryForShopTools: ['batchInventoryHint', '批次、有效期和库存'],
  storageLocationBindingForShopTools: ['storageLocationBindingHint', '商品放在哪个储位'],
  storeBackWarehouseManagementForShopTools: ['storeBackWarehouseManagementHint', '前店与后仓移货'],
  backWarehouseRecordQueryForShopTools: ['backWarehouseRecordQueryHint', '核对移货记录'],
  rearCompartmentSettingsForShopTools: ['rearCompartmentSettingsHint', '本机属于前店或后仓'],
}
