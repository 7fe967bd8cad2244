import { service } from '../../service'
import { messages } from '../../till/foodOrders'
import { atTill } from '../../till/access'

export default service(atTill(), {
  /** Sends a message to a guest who has ordered with this phone number. */
  SendMiniSubscribeMsg({ input, world }) {
    const { memberCodeOrMobile: mobile, templateId } = input
    if (!mobile) return { errcode: -1, errmsg: '该会员没有关注小程序，无法发送消息' }
    messages(world).push({
      mobile: String(mobile),
      templateId,
      data: JSON.parse(input.data),
      time: new Date().toISOString(),
    })
    return { errcode: 0, errmsg: 'ok' }
  },
})
