import { shallowRef, watch } from 'vue'
import { showError } from '@/api'
import { toast } from '@/platform'
import { playSound, useScanner, type Clip } from '@/scan'

/** What became of a scan. The screen keeps it until the next one, so that nobody has to hurry or to tap it away. */
export interface ScanAnswer {
  /** Also gives the colour. Nothing while the back end is asked. */
  sound?: Extract<Clip, 'success' | 'error' | 'shortage'>
  title: string
  note?: string
  count?: number
}

interface Options<Context> {
  /** The same code again within so many ms is the same piece read twice. */
  antiRepeatWindow?: number
  /** What a code is scanned for. `take` gets it as it was when the code came in. */
  context?: () => Context
}

/**
 * Codes from scanner, camera and search box, one after the other; `take` says what became of each. A code that no longer
 * counts has no answer.
 */
export function useCodes<Context>(
  take: (code: string, context: Context) => Promise<ScanAnswer | undefined>,
  { antiRepeatWindow = 1000, context }: Options<Context> = {},
) {
  const answer = shallowRef<ScanAnswer>()
  let underWay: Promise<unknown> | undefined

  function tell(now: ScanAnswer) {
    answer.value = now
    if (now.sound) playSound(now.sound)
    if (now.sound !== 'success') navigator.vibrate?.(400)
  }

  const scanner = useScanner(
    async ({ code, context: asked }) => {
      answer.value = { title: code, note: '查询中' }
      await underWay
      const taken = await take(code, asked as Context)
      if (taken) tell(taken)
      else answer.value = undefined
    },
    {
      antiRepeatWindow,
      context,
      onError(error, { code }) {
        answer.value = { sound: 'error', title: '没有查到，请再扫一次', note: code }
        showError(error)
      },
    },
  )

  // Its sound alone would not say that a piece is missing from the count.
  watch(scanner.scanFeedback, ({ type, message }) => {
    if (type === 'repeat') answer.value = { sound: 'shortage', title: '刚刚扫过，如是另一件请再扫一次', note: message }
  })

  return {
    answer,
    tell,
    /** For work that takes over what was scanned: codes on their way come in first, later ones wait for its end. */
    async alone<T>(work: () => Promise<T>) {
      await scanner.settled()
      const done = work()
      underWay = done.catch(() => {})
      return done
    },
    clear: () => void (answer.value = undefined),
    searchSacn: scanner.initNativeScan,
    /** Takes what was typed, and then the focus from the search box: the next code comes from the scanner again. */
    handleQuery(text: string) {
      if (text) scanner.pushScanCode(text)
      else toast('条码不能为空')
      scanner.focus()
    },
  }
}

export type Codes = ReturnType<typeof useCodes>
