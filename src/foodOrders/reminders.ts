import { call } from '@/api'
import { till } from '@/pos/sale'
import { counterFoodInfo } from '@/pos/stock'
import { addTask } from './announcements'

/** The reminders of a counter: the setting that switches each on, and its minutes by default. */
const reminders = [
  {
    isOn: 'isOrderTimeoutReminder',
    minutes: 'orderMinute',
    usual: 5,
    announcements: [
      { id: 'pendingOrder', name: '外卖待接单超时' },
      { id: 'posPendingOrder', name: 'POS单待接单超时' },
    ],
  },
  {
    isOn: 'isPrepareTimeoutReminder',
    minutes: 'prepareMinute',
    usual: 10,
    announcements: [
      { id: 'preparingMeals', name: '外卖备餐中超时' },
      { id: 'posPreparingMeals', name: 'POS单备餐中超时' },
    ],
  },
] as const

async function remind({ minutes, usual, announcements }: (typeof reminders)[number]) {
  const { ouId, shopId, counterId } = till()
  const late = await call.get<Record<string, boolean> | null>(
    'retailPort',
    'SdQrFoodOrderCreate/GetOrderTimeOut',
    {
      counterId,
      shopId,
      ouId,
      orderMinute: 0,
      prepareMinute: 0,
      [minutes]: counterFoodInfo.value?.[minutes] || usual,
    },
    { quiet: true },
  )
  return announcements.filter(({ id }) => late?.[id]).map((one) => ({ ...one, data: `/static/video/${one.id}.mp3` }))
}

/** Announces orders that have been waiting for too long, until the till is closed. */
export function followDelays(life: AbortSignal) {
  for (const reminder of reminders) {
    if (!counterFoodInfo.value?.[reminder.isOn]) continue
    const check = () =>
      remind(reminder).then(
        (due) => void (life.aborted || due.forEach(addTask)),
        () => {},
      )
    void check()
    const timer = setInterval(check, (counterFoodInfo.value[reminder.minutes] || 3) * 60_000)
    life.addEventListener('abort', () => clearInterval(timer))
  }
}
