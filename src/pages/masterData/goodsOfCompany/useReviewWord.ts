import { onMounted, onScopeDispose } from 'vue'
import { showError, type Translate } from '@/api'
import { listenToChain } from '@/chain'
import { mayBeDone, refreshSet } from '@/changes'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { sendApplications, type Application } from './goodsFormApi'

interface Message {
  /** 1 reports the outcome of an application. */
  type: number
  result?: { isError?: boolean; message?: string }
}

/** How long a page waits for the review's outcome (ms). It comes over the socket, and may never come. */
const patience = 15_000
/** How long (ms) the page stays open after the first success, because another application may still be refused. */
const leaveDelay = 1500

/** Sends applications for review, and receives the outcome. `refuse` is called with the reason when they were refused. */
export function useReviewWord(t: Translate, refuse: (words: string) => void) {
  const page = usePage()
  let isSent = false
  /** The listed applications have been sent for review. Otherwise a message is about others, sent from another device. */
  let isOut = false
  let isReported = false
  /** Ends the wait for the review. */
  let endWait = () => {}
  let leaveTimer: ReturnType<typeof setTimeout> | undefined

  function hear({ type, result }: Message) {
    if (type !== 1 || !isOut) return
    endWait()
    refreshSet()
    if (result?.isError) {
      clearTimeout(leaveTimer)
      isReported = isSent = false
      return refuse(result.message || t('sendFailed', '送审失败'))
    }
    if (isReported) return
    isReported = isSent = true
    toast(t('sentForReview', '送审成功'))
    leaveTimer = setTimeout(() => {
      if (page.isShown.value) void page.stack.back()
    }, leaveDelay)
  }
  let channel: ReturnType<typeof listenToChain> | undefined
  onMounted(() => (channel = listenToChain<Message>('goodsProductApprove', hear)))
  onScopeDispose(() => {
    clearTimeout(leaveTimer)
    channel?.close()
    endWait()
  })

  return {
    isSent: () => isSent,
    /** Called when the list has changed since it was sent. */
    begin: () => void (isSent = isOut = false),
    async send(applications: Application[]) {
      const word = new Promise<true>((resolve) => (endWait = () => resolve(true)))
      isOut = true
      try {
        const hasWord = await withLoading(t('waitingForReview', '等待审核结果'), async () => {
          await sendApplications(applications)
          isSent = true
          return Promise.race([word, new Promise<false>((resolve) => setTimeout(resolve, patience, false))])
        })
        if (!hasWord) await dialogs.alert(t('noWordOfReview', '还没有收到送审结果，请稍后在列表中查看。'))
      } catch (error) {
        isOut = mayBeDone(error)
        showError(error)
      }
      refreshSet()
    },
  }
}
