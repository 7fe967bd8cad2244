import { readDate, serverTime } from '@/common'
import { computed, ref, shallowRef } from 'vue'
import { call } from '@/api'
import { useAttempt, type Found } from '@/changes'
import { dialogs, toast } from '@/platform'
import { DigitalTypeParameters, useTillTexts } from '@/pos/counter'
import { AppQueryOnDuty, type OrderRow } from '@/pos/orders'
import type { SoldOrder } from '@/pos/returns'
import { saleTypes } from '@/pos/sale'
import { applicationStates, appliesForReturns } from './filters'

const notSettled = applicationStates[0].value

/** For an order that is too old to be returned without approval: the office is asked, and may agree. */
export function useReturnApplication(order: () => SoldOrder | undefined) {
  const t = useTillTexts()
  /** Sales to groups have a time limit of their own. */
  const returnDays = () =>
    DigitalTypeParameters(
      order()?.detailList.some(({ saleTypeID }) => saleTypeID === saleTypes.group) ? 'SD0037' : 'SD0036',
    )
  const isTooOld = computed(() => {
    const soldOrder = order()
    return (
      !!soldOrder &&
      !soldOrder.allowRefund &&
      returnDays() > 0 &&
      serverTime().getTime() - readDate(soldOrder.billDate).setHours(0, 0, 0, 0) > returnDays() * 86_400_000
    )
  })
  /** The last application to return this order, with its state. */
  const application = shallowRef<OrderRow>()
  const isWaiting = ref(false)

  async function look() {
    application.value = undefined
    const soldOrder = order()
    if (!soldOrder || !isTooOld.value || !appliesForReturns()) return
    const find = async (status: number[]) => {
      const { items } = await AppQueryOnDuty(
        { billCode: soldOrder.billCode, shopId: [soldOrder.shopID], counterIds: [], counterName: '', status },
        { quiet: true },
      )
      return items?.find(({ id, returnStatusName }) => id === soldOrder.id && returnStatusName)
    }
    const [last, waiting] = await Promise.all([find([]), find([notSettled])])
    application.value = last
    isWaiting.value = !!waiting
  }

  const attempt = useAttempt<number>({
    name: () => `returnApplication:${order()?.id}`,
    async find(): Promise<Found<unknown>> {
      await look()
      return isWaiting.value ? { result: true } : 'missing'
    },
    t,
    texts: { open: ['applicationUnknown', '没有收到结果，请下拉刷新，看看申请是否已提交'] },
  })

  async function handlecreatedNew() {
    const { id } = order()!
    const content = t('askOffice', '这张订单已超过 {0} 天的退货期限。向总部申请退货？', returnDays())
    if (!(await dialogs.confirm({ content, confirmText: t('applyForReturn', '申请退货') }))) return
    const isMade = await attempt.run(
      () => id,
      () =>
        call.post('retailPort', 'SdRtoreq/NewCreate', {
          id,
          reason: '',
          returnDay: DigitalTypeParameters('SD0036'),
          returnApply: DigitalTypeParameters('SD0176'),
        }),
    )
    if (isMade) toast(t('SaveSuccess', '新增成功'))
    await look().catch(() => {})
  }
  return {
    returnDays,
    isTooOld,
    application,
    look,
    handlecreatedNew,
    mayApply: computed(() => isTooOld.value && appliesForReturns() && !isWaiting.value),
  }
}
