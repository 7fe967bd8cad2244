/*
 * Requests that the pages need, but that haven't been agreed on with the planning service yet. The sandbox answers them
 * as they are written here. Three fields are assumed too: `isPassed` and `isPublished` of a task's styles, without
 * which audited styles appear as waiting again, and `isPass` of an audit, without which the audit appears as 未通过. The
 * menu's code for 商品企划 is also a guess: `productDesign`, in `pages/styleSelection/home/routes.ts`. If the code is
 * another one, the menu doesn't open the page.
 */
import { call } from '@/api'

/** One user's score for a style, from 1 to 10; it replaces the user's last one. */
export const giveScore = (skcId: number, score: number, remark: string) =>
  call.post('mPlan', 'ProductTask/SetScore', { skcId, score, remark })

/** The progress of the buyers; `isFinish` 1 lists finished tasks. */
export const scheduleList = 'ProductTask/GetWorkList'
