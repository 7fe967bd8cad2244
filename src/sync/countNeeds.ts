import { getButtonPermission, GET_SYSTEM_PARAMS } from '@/api'
import { kept } from '@/store'

/**
 * Loads what counting needs beside goods and orders, since a clerk may go to a basement without a network before having opened the
 * pages that load it. The answers are stored on the device, where the pages find them.
 */
export const bringCountNeeds = () =>
  Promise.all([getButtonPermission('stocktakingOrder'), GET_SYSTEM_PARAMS({ ouId: Number(kept.ouId.get()) })]).catch(
    (error) => console.error('rights and settings of a count', error),
  )
