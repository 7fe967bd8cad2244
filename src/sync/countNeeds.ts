import { getButtonPermission, GET_SYSTEM_PARAMS } from '@/api'
import { orNothing } from '@/changes'
import { kept } from '@/store'

/**
 * Loads what counting needs beside goods and orders, since a clerk may go to a basement without a network before having opened the
 * pages that load it. The answers are stored on the device, where the pages find them. Fails without an answer.
 */
export const bringCountNeeds = () =>
  Promise.all([
    orNothing(getButtonPermission('stocktakingOrder')),
    orNothing(GET_SYSTEM_PARAMS({ ouId: Number(kept.ouId.get()) })),
  ])
