import { reactive } from 'vue'
import { call, showError, type Text } from '@/api'
import { serverTime } from '@/common'
import { dialogs, toast, withLoading } from '@/platform'
import { hasGoods, makerOf } from './allowedActions'
import { rightOf, type BillButton, type ReviewEvent } from './buttons'
import type { Bill, BillHeader } from '../bill/kind'
import { reloadChanged } from './reloadChanged'
import { reviewLog, type ReviewStep } from './reviewLog'

/** The reviewer's decision, as the back end's number. */
export const checkResults = { agree: 1, disagree: 0 } as const

export interface ReviewRequest {
  ids: number[]
  isBatch: false
  moduleUrl: string
  checkResult: number
  checkNote: string
  checkTime: Date
}

/** One entry a bill. */
export type ReviewReply = { status?: number }[] | null | undefined

interface ReviewRules {
  urls: Partial<Record<ReviewEvent, string>>
  /** The message for a bill without lines. */
  noLines?: Text
  /** Checks what must hold before an action. Answers whether to go on, and shows the user why not. */
  before?: (event: ReviewEvent, button: BillButton) => Promise<boolean>
  after?: (event: ReviewEvent, reply: ReviewReply) => unknown
  /** Builds the request for actions that need a body of their own. */
  body?: (event: ReviewEvent, usual: ReviewRequest) => object
  /**
   * Handles an answer that leaves a doubt: returns a function that asks the user, and returns what to send the action
   * with again, or nothing to end it there. Without a doubt, returns nothing: the action is done.
   */
  doubt?: (event: ReviewEvent, reply: ReviewReply) => (() => Promise<object | undefined>) | undefined
  /** Undoing an approval moves stock back, so the user is asked first. */
  asksToUndo?: boolean
  /** false: `after` itself tells the user that a bill was taken back. */
  saysTakenBack?: boolean
  /** false: "审核" is sent at once, without asking for a comment. */
  hasAuditDialog?: boolean
  /** The dialog shows earlier comments, and doesn't open if they can't be loaded. */
  showsLog?: boolean
}

/** Sending, auditing, and undoing both. `isShow` belongs to the audit dialog, which `BillFrame` holds. */
export function useReview<H extends BillHeader>(bill: Bill<H>, rules: ReviewRules) {
  const { t, kind } = bill
  let tappedButton: BillButton | undefined

  /**
   * A reviewer who takes a colleague's bill back has refused it, and should say why: its maker would only see that it isn't sent.
   * Nor can anybody else correct a bill that is left to its maker.
   */
  function takenBackText() {
    const creator = Number(kind.creatorOf(bill.header))
    const isRefused = (bill.can('Audit') || !bill.isModifiable) && creator && creator !== bill.scope.userId
    return isRefused
      ? t('refusedTellWhy', '已退回，请告诉{0}原因', makerOf(bill) || t('billMaker', '制单人'))
      : t('takenBack', '已收回，改好后请再送审')
  }

  async function post(button: BillButton, request: ReviewRequest, extraFields: object = {}): Promise<void> {
    const event = button.event as ReviewEvent
    const bodyNow = () => rules.body?.(event, request) ?? request
    // Before a bill is sent or approved, its current version must be read. It can always be refused without that.
    const { checkResult } = [bodyNow()].flat()[0] as Partial<ReviewRequest>
    const isPassed = event === 'audit' ? checkResult !== checkResults.disagree : ['send', 'quickAudit'].includes(event)
    if (isPassed && !(await bill.accepts(t(button.labelLang, button.label)))) return
    let hasFailed = false
    let doubt: ReturnType<NonNullable<ReviewRules['doubt']>>
    await withLoading(t(button.loadingLang, '处理中'), async () => {
      try {
        const body = bodyNow()
        const sent = Array.isArray(body) ? body : { ...body, ...extraFields, debounce: true }
        const reply = await call.post<ReviewReply>(kind.service ?? 'inventoryPort', rules.urls[event]!, sent)
        doubt = rules.doubt?.(event, reply)
        if (!doubt) await Promise.all([reloadChanged(bill), rules.after?.(event, reply)])
        if (!doubt && event === 'antiSend' && rules.saysTakenBack !== false) toast(takenBackText())
      } catch (error) {
        showError(error)
        hasFailed = true
      }
    })
    const answer = await doubt?.()
    if (answer) return post(button, request, { ...extraFields, ...answer })
    // The action may have been done all the same, or somebody else was faster: the bill itself knows.
    if (hasFailed || doubt) await reloadChanged(bill)
  }

  /** Pieces that are still on the scan page would leave without a document. The reviewer can't see them on another device. */
  async function maySendWithoutScans({ event, labelLang, label }: BillButton) {
    const scansLeft = ['send', 'quickAudit'].includes(event) && bill.scansLeft()
    if (!scansLeft) return true
    return dialogs.confirm({
      content: t('scansLeft', '扫描页还有 {0} 件没有加入单据', scansLeft),
      confirmText: t('goOnWithDeed', '仍然{0}', t(labelLang, label)),
      cancelText: t('goBack', '返回'),
    })
  }

  const confirmUndo = ({ labelLang, label }: BillButton) =>
    dialogs.confirm({ content: t('ConfirmDeApprove', '确认进行反审核?'), confirmText: t(labelLang, label) })

  const defaultRequest = (): ReviewRequest => ({
    ids: [bill.id],
    isBatch: false,
    moduleUrl: kind.pageKey,
    checkResult: checkResults.agree,
    checkNote: '',
    checkTime: serverTime(),
  })

  async function getLog() {
    try {
      review.log = await withLoading(t('loading', '加载中'), () => reviewLog(bill))
      return true
    } catch (error) {
      showError(error)
      return false
    }
  }

  const review = reactive({
    /** The audit dialog is open. */
    isShow: false,
    log: [] as ReviewStep[],

    async handleSend(button: BillButton) {
      const event = button.event as ReviewEvent
      const right = rightOf[event]
      if (bill.isModified || (right && !bill.can(right))) return
      if (rules.noLines && !hasGoods(bill)) return toast(t(...rules.noLines))
      if (!(await maySendWithoutScans(button))) return
      if (rules.before && !(await rules.before(event, button))) return
      if (event === 'antiAudit' && rules.asksToUndo && !(await confirmUndo(button))) return
      tappedButton = button
      if (event === 'audit' && rules.hasAuditDialog !== false) review.isShow = !rules.showsLog || (await getLog())
      else await post(button, defaultRequest())
    },

    /** The audit dialog's answer. */
    async confirmAuditParams(answer: Pick<ReviewRequest, 'checkResult' | 'checkNote' | 'checkTime'>) {
      review.isShow = false
      await post(tappedButton!, { ...defaultRequest(), ...answer })
    },
  })
  return review
}

export type Review = ReturnType<typeof useReview>
