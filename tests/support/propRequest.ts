import { storeUser } from './openPage'

const consignee = {
  propMatReqId: 7,
  consignee: '李敏',
  consigneePhone: '0571',
  adAreaLevel1: '浙江省',
  adAreaLevel2: '杭州市',
  adAreaLevel3: '上城区',
  completeAddress: '人民路 1 号',
}
/** A request of the shop for two lamps, which nobody has sent yet. */
export const header = {
  id: 7,
  billCode: 'DJ7',
  ouId: 3,
  shopId: 11,
  shopName: '人民路店',
  customerId: 511,
  customerName: '业主',
  status: 0,
  createrId: storeUser.userId,
  reqConsignee: consignee,
  modifiedTime: '2026-12-24T01:00:00Z',
  modifiedBy: storeUser.userName,
}
export const line = {
  id: 1,
  skuId: 101,
  shopId: 11,
  productName: '射灯',
  productCode: 'DJ1',
  retailPrice: 10,
  payPrice: 10,
  payamount: 20,
  reqQty: 2,
  propertyLst: [],
}
