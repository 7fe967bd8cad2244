import { hasMemberSystem } from '@/members'
import { device, hasPage, plugin } from '@/platform'
import { DigitalTypeParameters, maySell } from '@/pos/counter'
import { methods } from '@/pos/payment'
import { cart, isLocked, sale, saleTypes } from '@/pos/sale'
import { isWallet } from '@/pos/settlement'
import { counterFoodInfo } from '@/pos/stock'

/** The functions of the cashier screen itself, implemented in `useOtherFunctions`. */
export type TillFunction =
  | 'smallTicketNo'
  | 'salesman'
  | 'clear'
  | 'hangingOrder'
  | 'takeOrder'
  | 'shortageRegistration'
  | 'shiftSwitching'
  | 'BusinessHoursEnded'
  | 'SystemFunctionStatus'
  | 'customerScreen'
  | 'abnormalRefund'

interface Tile {
  text: [key: string, text: string]
  note?: [key: string, text: string]
  /** The function's name among the till's rights. Functions that belong to every sale need none. */
  right?: string
  /** One of three: a page, which may not be built yet, a sales type to change to, or a function of the cashier screen. */
  page?: string
  salesType?: number
  does?: TillFunction
  /** Whether the shop does without this function. */
  isOff?: () => boolean
  /** The function takes or gives money beside the sale, so the cashier and the shift have to be known first. */
  movesMoney?: boolean
  /** The function needs goods in the cart, of a sale that isn't locked. */
  needsGoods?: boolean
}
export type { Tile }

/** The till's menu. Users with a tile's right see it once its page exists: a new page needs no other change here. */
export const sections: { title: [key: string, text: string]; tiles: Tile[] }[] = [
  {
    title: ['everyDay', '常用'],
    tiles: [
      {
        text: ['returnWithTicket', '退换货'],
        note: ['byReceiptOrPhone', '小票或会员手机号'],
        right: 'onDutyInquiry',
        page: 'pages/mobilePOS/onDutyInquiry/onDutyInquiry?hasReceipt=1',
      },
      {
        text: ['SdPosShiftHandover', '交班'],
        right: 'SdPosShiftHandover',
        page: 'pages/mobilePOS/POSCashier/SdPosShiftHandover/SdPosShiftHandover',
      },
      {
        text: ['onDutyInquiry', '订单查询'],
        right: 'onDutyInquiry',
        page: 'pages/mobilePOS/onDutyInquiry/onDutyInquiry',
      },
    ],
  },
  {
    title: ['salesTypes', '销售类型'],
    tiles: [
      { text: ['NormalSales', '正常销售'], right: 'NormalSales', salesType: saleTypes.normal },
      { text: ['returnWithoutReceipt', '无单退换'], right: 'ReturnWithoutReceipt', salesType: saleTypes.goodsBack },
      {
        text: ['exchangeCoupon', '兑换券'],
        right: 'exchangeCoupon',
        salesType: saleTypes.forCoupon,
        isOff: () => !hasMemberSystem(),
      },
      { text: ['outOfStockSales', '缺货销售'], right: 'outOfStockSales', salesType: saleTypes.delivery },
    ],
  },
  {
    title: ['thisSale', '本单'],
    tiles: [
      { text: ['Salesperson', '营业员'], does: 'salesman' },
      { text: ['SmallTicketNo', '小票号'], does: 'smallTicketNo', isOff: () => DigitalTypeParameters('SD0019') === 1 },
      { text: ['hangingOrder', '挂单'], right: 'hangingOrder', does: 'hangingOrder', needsGoods: true },
      { text: ['POSWithdrawal', '取单'], right: 'hangingOrder', does: 'takeOrder' },
      {
        text: ['shortageRegistration', '缺货登记'],
        does: 'shortageRegistration',
        needsGoods: true,
        isOff: () => !hasMemberSystem(),
      },
      { text: ['clearCart', '清空商品'], does: 'clear', needsGoods: true },
    ],
  },
  {
    title: ['inquiries', '查询'],
    tiles: [
      {
        text: ['priceInventoryInquiry', '价格库存查询'],
        right: 'priceInventoryInquiry',
        page: 'pages/mobilePOS/priceInventoryInquiry/priceInventoryInquiry?isPos=1',
      },
      {
        text: ['SoldoutP', '沽清'],
        right: 'estimateClarifyPage',
        page: 'pages/mobilePOS/estimateClarifyPage/estimateClearanceList',
      },
      {
        text: ['orderingCenter', '点餐中心'],
        right: 'scanCodeToOrder',
        page: 'pages/mobilePOS/orderingCenter/index/index',
        isOff: () => counterFoodInfo.value === null,
      },
      {
        text: ['remoteReturn', '异地退货'],
        right: 'remoteReturn',
        page: 'pages/mobilePOS/remoteReturn/remoteReturnOrder',
      },
      {
        text: ['abnormalRefund', '异常退款'],
        right: 'abnormalRefund',
        does: 'abnormalRefund',
        isOff: () => !methods().some(isWallet),
      },
    ],
  },
  {
    title: ['membersAndCards', '会员与卡券'],
    tiles: [
      {
        text: ['voucherCollectionCenter', '兑券中心'],
        right: 'voucherCollectionCenter',
        page: 'pages/mobilePOS/voucherCollectionCenter/index',
        movesMoney: true,
        isOff: () => !hasMemberSystem(),
      },
      {
        text: ['giftCardSales', '礼品卡销售'],
        right: 'giftCardSales',
        page: 'pages/mobilePOS/giftCardSales/index',
        movesMoney: true,
      },
      {
        text: ['appMemberrecharge', '会员充值'],
        right: 'appMemberrecharge',
        page: 'pages/mobilePOS/appMemberrecharge/index',
        movesMoney: true,
      },
      {
        text: ['ScanCodeVerification', '扫码核销'],
        right: 'ScanCodeVerification',
        page: 'pages/mobilePOS/ScanCodeVerification/activeScanning/activeScanning',
      },
      {
        text: ['groupPurchase', '团购'],
        right: 'groupPurchase',
        page: 'pages/mobilePOS/POSCashier/groupPurchase/groupPurchaseList',
      },
    ],
  },
  {
    title: ['shiftAndDay', '班次'],
    tiles: [
      { text: ['shiftSwitching', '切换班次'], right: 'shiftSwitching', does: 'shiftSwitching' },
      {
        text: ['SdPosShiftHandoverList', '交班记录'],
        right: 'SdPosShiftHandover',
        page: 'pages/mobilePOS/POSCashier/SdPosShiftHandover/SdPosShiftHandoverList',
      },
      {
        text: ['shiftPaymentOrder', '班次缴款单'],
        right: 'shiftPaymentOrder',
        page: 'pages/mobilePOS/shiftPaymentOrder/index',
      },
      { text: ['BusinessHoursEnded', '结束营业'], right: 'BusinessHoursEnded', does: 'BusinessHoursEnded' },
    ],
  },
  {
    title: ['tillAndDevices', '收银台与设备'],
    tiles: [
      {
        text: ['printSetting', '打印设置'],
        right: 'printSetting',
        page: 'pages/mobilePOS/POSPrintingConfiguration/printSetting/printSetting',
      },
      // A terminal opens its own second screen by itself.
      {
        text: ['customerScreen', '客显屏'],
        does: 'customerScreen',
        isOff: () => !device.isPad || !!plugin('MultiScreenModule'),
      },
      { text: ['SystemFunctionStatus', '系统功能状态'], right: 'SystemFunctionStatus', does: 'SystemFunctionStatus' },
      { text: ['logTracker', 'POS日志'], right: 'logTracker', page: 'pages/mobilePOS/logTracker/logTracker' },
    ],
  },
]

const isShown = ({ right, page, isOff }: Tile) => (!right || maySell(right)) && (!page || hasPage(page)) && !isOff?.()

/** The menu as this user sees it now. A single sales type isn't offered while it is the current one. */
export const menuListAll = () =>
  sections
    .map(({ title, tiles }) => ({ title, tiles: tiles.filter(isShown) }))
    .filter(({ tiles }) => tiles.length > 1 || (tiles[0] && tiles[0].salesType !== sale.currentSalesType))

export const isIdle = ({ needsGoods }: Tile) => !!needsGoods && (!cart().length || isLocked())
