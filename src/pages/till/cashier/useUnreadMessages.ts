import { onScopeDispose, ref, watch, type Ref } from 'vue'
import { call, session } from '@/api'
import { usePage } from '@/platform'
import { organisationNumber } from '@/pos/counter'
import { till } from '@/pos/sale'
import { kept } from '@/store'

/** The number of the user's unread messages, requested every few minutes if the organisation has set an interval. */
export function useUnreadMessages(stage: Readonly<Ref<string>>) {
  const { isShown } = usePage()
  const orderCount = ref(0)
  let orderTimer: ReturnType<typeof setInterval> | undefined

  async function getOrderCount() {
    const query = {
      GroupId: session.user.value?.groupId,
      OuId: till().ouId,
      UserId: Number(kept.userId.get()),
      Status: '',
      BillTypeId: 3,
      IsSetCach: 0,
      SysId: 8,
      DateType: 1,
      KeyWord: '',
      SkipCount: 0,
      MaxResultCount: 10,
    }
    // Without an answer the last count stays.
    const answer = await call
      .get<{ unreadCount: number } | null>('messagePort', 'MsgBillconfig/GetBillMsgPageList', query, { quiet: true })
      .catch(() => null)
    if (answer) orderCount.value = answer.unreadCount
  }

  // Messages that were opened from here no longer count.
  watch(
    () => stage.value === 'open' && isShown.value,
    (now) => {
      clearInterval(orderTimer)
      const minutes = organisationNumber('DS0021')
      if (!now || minutes < 5) return
      void getOrderCount()
      orderTimer = setInterval(getOrderCount, minutes * 60_000)
    },
    { immediate: true },
  )
  onScopeDispose(() => clearInterval(orderTimer))
  return orderCount
}
