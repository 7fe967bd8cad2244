import { statusNames } from '../engine/kind'
import { saleTypeNames } from '../till/saleTypes'

/** Lists of values that pages choose from, by the names in their requests. */
const dictionaries: Record<string, string[]> = {
  CustomerWorkProperty: ['直营', '加盟', '联营', '分销'],
  SupplierWorkProperty: ['物流公司', '受托代销', '生产商'],
  employeeType: ['店长', '验货员', '收银员', '仓管员', '采购员', '区域经理', '督导', '营业员', '客服', '导购员'],
  UserType: ['员工', '客户', '供应商'],
  INV_MOVEMODE: ['正常调拨', '紧急补货', '退仓'],
  INV_MoveType: ['仓到仓', '店到店', '仓到店', '店到仓'],
  TransportMethod: ['汽运', '快递', '自提'],
  INV_StockCountScope: ['全部商品', '按商品条件', '实盘商品'],
  INV_OtherInType: ['其它入库', '盘盈入库', '赠品入库'],
  INV_OtherOutType: ['其它出库', '报损出库', '送检出库'],
  INV_OtherInBillType: ['普通入库', '借入归还'],
  INV_OtherOutBillType: ['普通出库', '借出'],
  INV_OtherOutReqBillType: ['普通申请', '借出申请'],
  BAS_AmountComputationMode: ['按折扣', '按结算价', '按结算金额'],
  BAS_SettlementMode: ['银行转账', '现金', '承兑汇票'],
  Sale_ChangeField: ['取消数量', '交货日期'],
  Sale_ResponsibilityAttribution: ['客户', '仓库', '采购'],
  Sale_RtoReturnType: ['质量问题', '换季退货', '发错货'],
  OrderStatus: statusNames,
  SCM_BillType: ['正常采购', '受托代销'],
  SCM_PurchaseType: ['现货采购', '期货采购'],
  // The system itself uses the first reason when nobody accepts an order in time.
  OMS_RejectReason: ['超时未接单', '库存不足', '商品有瑕疵', '门店繁忙', '其他原因'],
  CRM_ExchangeType: ['优惠券兑换', '卡券包兑换'],
  CRM_RechargeBillType: ['开卡', '充值', '充值红冲', '消费'],
  ShopWorkProperty: ['自营', '加盟', '联营', '受托代销', '合伙经营', '代理', '委托代销', '其他'],
  renovateReason: ['新店开业', '品牌升级', '设施老化', '商场要求'],
  renovatePosition: ['整店', '外立面招牌', '橱窗', '货架区', '收银区'],
  ShopWorkMode: ['直营', '加盟', '联营', '托管'],
  TradingArea: ['核心商圈', '社区商圈', '交通枢纽'],
  ShopGrade: ['A', 'B', 'C', 'D'],
  BAS_PropertyGroup_shop: ['经营', '租赁'],
  BAS_PropertyGroup_cust: ['基本', '签约'],
  BAS_OperatingStatus: ['筹备', '营业', '停业', '撤店'],
}

/** The numbers of these lists begin with 0. */
const fromZero = ['OrderStatus', 'INV_OtherInType', 'INV_OtherOutType', 'BAS_AmountComputationMode', 'ShopWorkProperty']

/** Lists with their own numbers, and codes of some items. */
const numbered: Record<string, Record<number, string>> = {
  SD_POS_SaleType: saleTypeNames,
  BAS_PriceMode: {
    11: '批发价',
    12: '零售价',
    21: '采购价',
    23: '协议价',
    24: '最近采购价',
    25: '外币采购价',
    26: '到岸价',
    27: '外币协议价',
    28: '离岸价',
  },
}
const codes: Record<string, string> = { 现货采购: 'SpotPurchasing', 期货采购: 'FuturesPurchasing' }

export function itemsOf(name: string) {
  const firstValue = fromZero.includes(name) ? 0 : 1
  const items = Object.entries(numbered[name] ?? {}).map(([value, itemName]) => ({
    itemName,
    itemValue: Number(value),
  }))
  const counted = (dictionaries[name] ?? []).map((itemName, index) => ({ itemName, itemValue: firstValue + index }))
  return [...items, ...counted].map((item) => ({
    ...item,
    itemCode: codes[item.itemName] ?? `${name}${item.itemValue}`,
  }))
}

export const itemOf = (name: string, value: unknown) =>
  value === '' ? undefined : itemsOf(name).find(({ itemValue }) => itemValue === Number(value))
