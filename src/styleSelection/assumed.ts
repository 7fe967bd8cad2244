/*
 * Requests that the pages need and that still have to be agreed on with the planning service. The sandbox serves them as written
 * here. So it does with three fields: `isPassed` and `isPublished` of a task's styles, without which audited ones wait again, and
 * `isPass` of an audit, without which it reads 未通过. The menu's code for 商品企划 is a guess, too: `productDesign`, in
 * `pages/styleSelection/home/routes.ts`. With another one the menu doesn't open it.
 */
import { call } from '@/api'

/** One user's score for a style, from 1 to 10; it replaces the user's last one. */
export const giveScore = (skcId: number, score: number, remark: string) =>
  call.post('mPlan', 'ProductTask/SetScore', { skcId, score, remark })

/** The progress of the buyers; `isFinish` 1 lists finished tasks. */
export const scheduleList = 'ProductTask/GetWorkList'
