import { useTexts } from '@/api'
import { toast, usePage } from '@/platform'
import { stockStorageTipsResult, stockStorageSetting } from '../questions/kept'
import type { TipsQuestion, TipsAnswer } from '../questions/keys'

const tipsPage = '/pages/inv/stockStorageTips/stockStorageTips'

/**
 * Shows the goods that keep a bill from going on, and returns what the user decides. Returns nothing if the user goes
 * back, or if a later call replaces this one.
 */
export function useTips() {
  const t = useTexts('ShopTools')
  const { onShow, openWith, isShown } = usePage()
  let resolveAnswer: ((answer?: TipsAnswer) => void) | undefined

  onShow(() => {
    const answer = stockStorageTipsResult.take()
    // After a reload, nothing waits for the answer any more.
    if (answer && !resolveAnswer) toast(t('pleaseSaveAgain', '页面已重新载入，请再操作一次'))
    const resolve = resolveAnswer
    resolveAnswer = undefined
    resolve?.(answer)
  })

  return async function askUser(setting: TipsQuestion) {
    resolveAnswer?.()
    // Below an entry page, an answer from before a reload may still be stored.
    stockStorageTipsResult.remove()
    // If an entry page is still open, the user's choice also leads back past that page.
    const question = { delta: isShown.value ? 1 : 2, ...setting }
    const answer = new Promise<TipsAnswer | undefined>((resolve) => (resolveAnswer = resolve))
    if (!(await openWith(stockStorageSetting, question, tipsPage))) resolveAnswer?.()
    return answer
  }
}

export type AskUser = ReturnType<typeof useTips>
