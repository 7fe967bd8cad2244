/** Requests that the pages need and that still have to be agreed on with the planning service. The sandbox serves them as written here. */
import { call } from '@/api'

/** One user's score for a style, from 1 to 10; it replaces the user's last one. */
export const giveScore = (skcId: number, score: number, remark: string) =>
  call.post('mPlan', 'ProductTask/SetScore', { skcId, score, remark })

/** The progress of the buyers; `isFinish` 1 lists finished tasks. */
export const scheduleList = 'ProductTask/GetWorkList'
