import { useTexts } from '@/api'
import { toast, usePage } from '@/platform'
import { stockStorageTipsResult, stockStorageSetting } from '../questions/kept'
import type { TipsQuestion, TipsAnswer } from '../questions/keys'

const tipsPage = '/pages/inv/stockStorageTips/stockStorageTips'

/**
 * Shows the goods that keep a bill from going on, and waits for what the user decides: nothing when the user goes back, or
 * when a later question takes this one's place.
 */
export function useTips() {
  const t = useTexts('ShopTools')
  const { onShow, openWith, shown } = usePage()
  let waiting: ((answer?: TipsAnswer) => void) | undefined

  onShow(() => {
    const answer = stockStorageTipsResult.take()
    // A reload has ended what was waiting.
    if (answer && !waiting) toast(t('pleaseSaveAgain', '页面已重新载入，请再操作一次'))
    const resolve = waiting
    waiting = undefined
    resolve?.(answer)
  })

  return async function askUser(setting: TipsQuestion) {
    waiting?.()
    // Below an entry page the answer that a reload has left behind lies there still.
    stockStorageTipsResult.remove()
    // From an entry page that is still open, the user's choice leads back past it.
    const question = { delta: shown.value ? 1 : 2, ...setting }
    const answer = new Promise<TipsAnswer | undefined>((resolve) => (waiting = resolve))
    if (!(await openWith(stockStorageSetting, question, tipsPage))) waiting?.()
    return answer
  }
}

export type AskUser = ReturnType<typeof useTips>
