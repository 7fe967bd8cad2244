import { customersOf, fansAsked, openIdOf } from '../../guider/customers'
import { guideOf } from '../../guider/guides'
import { outbox } from '../../guider/outbox'
import { paged, refuse, service, type Fields } from '../../service'

type Named = { memberId?: number; openId?: string; customerId?: number }

export default service(['guider'], {
  /**
   * Sends to the customers whom the request names, or to all fans who match a condition. A condition for members is
   * refused, since it could match others.
   */
  BatchSendCommon(request) {
    const { id: employeeId } = guideOf(request)
    const { users, isAll, isMember, fanCondition, msgInfo } = request.body as {
      users: Named[]
      isAll: boolean
      isMember?: boolean
      fanCondition?: Fields
      msgInfo: ReturnType<typeof outbox>[number]['msgInfo']
    }
    const fans = isAll && !isMember && fanCondition ? fansAsked(request.world, employeeId, fanCondition) : []
    if (isAll ? !fans.length : !users.length) refuse('请选择收件人')
    if (!msgInfo.contentKeyValue && !msgInfo.data) refuse('消息内容不能为空')
    const ownCustomers = customersOf(request.world, employeeId)
    const customersByKey = new Map(
      ownCustomers.flatMap(
        (customer) =>
          [
            [`m${customer.id}`, customer],
            [openIdOf(customer), customer],
            [`c${customer.customerId}`, customer],
          ] as const,
      ),
    )
    const keyOf = ({ memberId, openId, customerId }: Named) =>
      memberId ? `m${memberId}` : (openId ?? `c${customerId}`)
    const customers = isAll
      ? fans
      : users.map((user) => customersByKey.get(keyOf(user)) ?? refuse('收件人里有不是您的客户'))
    const all = outbox(request.world)
    all.push({ id: all.length + 1, employeeId, customers, msgInfo, time: new Date().toISOString() })
    return true
  },
  /** The latest first. */
  GetAllLogs(request) {
    const { id: employeeId } = guideOf(request)
    const ownMessages = outbox(request.world)
      .filter((message) => message.employeeId === employeeId)
      .reverse()
    const { totalCount, items } = paged(ownMessages, request.input)
    return {
      totalCount,
      items: items.map(({ id, customers, msgInfo, time }) => ({
        id,
        fans: customers.map(({ name }) => ({ headUlr: '', nickName: name })),
        succeededNum: customers.length,
        failedNum: 0,
        contentTypeId: msgInfo.contentTypeId ?? null,
        contentKeyValue: msgInfo.contentKeyValue,
        issueTime: time,
      })),
    }
  },
})
