import type { Context } from 'hono'

/** What states, payments and the like are called in English. No two have the same name: `inChinese` turns them back. */
const ofRecords: Record<string, string> = {
  未送审: 'Draft',
  已送审: 'In approval',
  已审核: 'Approved',
  已退审: 'Refused',
  已生效: 'In effect',
  已作废: 'Void',
  已终止: 'Ended',
  未调出: 'Not shipped',
  已调出: 'Shipped',
  已调入: 'Received',
  待备货: 'To be prepared',
  已确认: 'Confirmed',
  等待机器人: 'Waiting for a robot',
  配送中: 'On its way',
  异常: 'Trouble',
  人工配送中: 'Being brought by hand',
  已完成: 'Completed',
  已取消: 'Cancelled',
  未盘点: 'Not counted',
  盘点中: 'Being counted',
  已盘点: 'Counted',
  待接单: 'To be accepted',
  已接单: 'Accepted',
  已拒单: 'Declined',
  已复核: 'Checked',
  已发货: 'Sent',
  已出库: 'Dispatched',
  已签收: 'Signed for',
  快递配送: 'By courier',
  门店配送: 'By the shop',
  到店自提: 'Pick-up in shop',
  未提交: 'Not submitted',
  已提交: 'Submitted',
  正常销售: 'Sale',
  退换货: 'Return or exchange',
  缺货销售: 'Out-of-stock sale',
  同款换码: 'Size exchange',
  // To-dos.
  待送审: 'To be submitted',
  待审核: 'To be approved',
  待发货: 'To be sent',
  待收货: 'To be received',
  // Payments.
  人民币: 'CNY',
  美元: 'USD',
  现金: 'Cash',
  银行卡: 'Bank card',
  购物卡: 'Store card',
  支付宝: 'Alipay',
  微信: 'WeChat Pay',
  聚合支付: 'Any wallet',
  美元现金: 'Cash in USD',
  外币卡: 'Foreign card',
  优惠券: 'Coupons',
  积分: 'Points',
  礼品卡: 'Gift card',
  会员储值: 'Member balance',
  粉丝优惠券: 'Fan coupon',
  商场券: 'Mall voucher',
  购物金: 'Shopping credit',
  信用卡: 'Credit card',
  储值: 'Balance',
  其他: 'Other',
}

/** What users see before they sign in, and on the simulated scanner. */
const ofDemo: Record<string, string> = {
  ...ofRecords,
  总部: 'Head office',
  店长: 'Store manager',
  区域经理: 'Area manager',
  加盟客户: 'Franchisee',
  连锁总部: 'Chain office',
  连锁店长: 'Chain manager',
  买手: 'Buyer',
  客房服务: 'Room service',
  店员: 'Shop assistant',
  导购: 'Shopping guide',
  仓管: 'Warehouse clerk',
  合伙人: 'Partner',
  供应商: 'Supplier',
  用户名或密码错误: 'Wrong account or password',
  验证码错误: 'Wrong code',
  // The scanner's groups and codes.
  条码: 'Barcodes',
  唯一码: 'Unique codes',
  批次码: 'Batches',
  付款码: 'Payment codes',
  单据: 'Documents',
  会员: 'Members',
  核销码: 'Benefit codes',
  预约码: 'Bookings',
  验证码: 'Verification codes',
  拣货单: 'Picking order',
  波次: 'Wave',
  箱: 'Box',
  储位: 'Storage location',
  没有档案的条码: 'Unknown barcode',
  '：': ': ',
  马上付款: 'pays at once',
  让收银员等: 'makes you wait',
  余额不足: 'has too little money',
  '付了款，但收银台收不到结果': 'pays, but no answer comes',
  付款码已过期: 'has expired',
}

const chinese = Object.fromEntries(Object.entries(ofRecords).map(([text, english]) => [english, text]))

/**
 * Whether a field holds one of these names. In other fields the same words were written by users, as in a group that is
 * called "Sale".
 */
export const isNameField = (field: string) => /(stat(e|us?)|type|mode|pay(ment)?|currencyI?)Name$/i.test(field)
export const inEnglish = <T>(text: T) => (ofRecords[text as string] as T) ?? text
/**
 * Turns English names that the app sends back, such as the payments of a sale, into Chinese, because colleagues read
 * them in Chinese.
 */
export const inChinese = (field: string, value: unknown) => (isNameField(field) && chinese[value as string]) || value

/** Translates texts into English if the browser asks for another language than Chinese. */
export function wordsFor({ req }: Context) {
  const asksForEnglish = /^(?!zh)[a-z]/i.test(req.header('accept-language') ?? '')
  return (text: string) => (asksForEnglish && ofDemo[text]) || text
}
