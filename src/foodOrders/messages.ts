import { call } from '@/api'
import { dateText } from '@/common'
import { toast } from '@/platform'
import type { OrderPrintValue } from '@/print'
import { kept } from '@/store'
import { counterFoodInfo } from '@/pos/stock'

/** The message to the guest: the order was accepted, or is ready. */
export type Scenario = 'receiveMsgTemplate' | 'prepareMsgTemplate'

const longest = 10
const shortened = (text: string) => (text.length > longest ? `${text.slice(0, 8)}...` : text)

function messageData(order: OrderPrintValue, scenario: Scenario, nameField: 'skuName' | 'productName') {
  const {
    memberName,
    mbCardCode: memberCardCode,
    memberMobile: mobile,
    billCode: billNo,
    billDate,
    ticketNo: ticket,
    counterName,
    detailList,
    shopName,
  } = order
  return {
    memberName,
    memberCardCode,
    mobile,
    billNo,
    billTime: billDate ? dateText(billDate, 'Y年n月j日 H:i:s') : '',
    ticket,
    ...(scenario === 'prepareMsgTemplate' && { cashier: counterName }),
    productName: shortened(detailList.map((line) => `${line[nameField]},`).join('')),
    shopName,
  }
}

/** Sends the guest a message, if the counter has set one up for this. */
export async function notifyGuest(
  order: OrderPrintValue,
  template: Scenario,
  nameField: 'skuName' | 'productName' = 'productName',
) {
  const { appId, [template]: templateId } = counterFoodInfo.value ?? {}
  if (!templateId) return
  const answer = await call.post<{ errcode: number; errmsg: string } | null>(
    'wx',
    'Template/SendMiniSubscribeMsg',
    {
      groupId: kept.USER_INFO.get()?.groupId,
      appId,
      memberCodeOrMobile: order.memberMobile,
      templateId,
      data: JSON.stringify(messageData(order, template, nameField)),
    },
    { quiet: true },
  )
  if (answer?.errcode === -1) toast(answer.errmsg)
}
