/** Requests that the pages need and that nobody has agreed on with the planning service yet. The sandbox serves them as they stand here. */
import { call } from '@/api'

/** One user's points for a style, from 1 to 10; they replace those that he gave before. */
export const giveScore = (skcId: number, score: number, remark: string) =>
  call.post('mPlan', 'ProductTask/SetScore', { skcId, score, remark })

/** How far the buyers are; `isFinish` 1 asks for the tasks that are through. */
export const scheduleList = 'ProductTask/GetWorkList'
