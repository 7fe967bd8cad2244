import { getButtonPermission, GET_SYSTEM_PARAMS } from '@/api'
import { kept } from '@/store'

/**
 * What a count asks for beside its goods and orders: whoever goes down to the basement with them may not have opened its
 * pages since he signed in. The answers stay on the device, and the pages find them there.
 */
export const bringCountNeeds = () =>
  Promise.all([getButtonPermission('stocktakingOrder'), GET_SYSTEM_PARAMS({ ouId: Number(kept.ouId.get()) })]).catch(
    (error) => console.error('rights and settings of a count', error),
  )
