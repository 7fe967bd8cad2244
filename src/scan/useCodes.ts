import { shallowRef, watch } from 'vue'
import { ReportedError, ServerError, showError, useTexts } from '@/api'
import { toast, usePage } from '@/platform'
import { playSound, type Clip } from './sounds'
import { useScanner } from './useScanner'

/** What became of a scan. The screen keeps it until the next one, so that nobody has to hurry or to tap it away. */
export interface CodeAnswer {
  /** Also gives the colour. Nothing while the back end is asked. */
  sound?: Extract<Clip, 'success' | 'error' | 'shortage'>
  title: string
  note?: string
  /** The goods that a refusal is about: nobody knows them by their number. */
  goods?: string
  /** What to do about it. */
  advice?: string
  /** Where to go with such a code. */
  way?: { text: string; go: () => unknown }
  count?: number
  /** The piece did not count, though its sound isn't that of an error. */
  isRefused?: boolean
  /** This very piece is there already: nothing is missing. */
  isCounted?: boolean
}

/** The answer to a code that doesn't count. */
export const refusal = (title: string, code: string): CodeAnswer => ({ sound: 'error', title, note: code })

interface Options<Found, Context> {
  /** Finds what a code is. Several are asked for side by side. */
  lookUp: (code: string, context: Context) => Promise<Found>
  /** Says what becomes of it: one code after the other, in the order of the scans. One that no longer counts has no answer. */
  take: (found: Found, code: string, context: Context) => Promise<CodeAnswer | undefined> | CodeAnswer | undefined
  /** Names the page's codes, which outlive a closed window; with `endsWithWindow` a reload alone. */
  keep?: string
  endsWithWindow?: boolean
  /** What the page counts ends with the sign-in, and so do its codes. */
  endsWithSignIn?: boolean
  /** The same code again within so many ms is the same piece read twice. */
  antiRepeatWindow?: number
  /** What a code is scanned for, as it was when the code came in. */
  context?: () => Context
}

/** Codes from scanner, camera and search box, for a page that shows what became of each: `ScanDesk` is its screen. */
export function useCodes<Found, Context = undefined>({
  lookUp,
  take,
  keep,
  endsWithWindow,
  endsWithSignIn,
  antiRepeatWindow = 1000,
  context,
}: Options<Found, Context>) {
  const t = useTexts('ShopTools')
  const answer = shallowRef<CodeAnswer>()
  let underWay: Promise<unknown> | undefined
  /** What has been begun here, and how much of it has no end yet. */
  let begun = 0
  let open = 0

  async function action<T>(work: () => Promise<T> | T) {
    begun++
    open++
    try {
      return await work()
    } finally {
      open--
    }
  }

  function tell(now: CodeAnswer) {
    answer.value = now
    if (now.sound) playSound(now.sound)
    if (now.sound !== 'success') navigator.vibrate?.(400)
  }

  const scanner = useScanner<Found>(
    async ({ code, context: asked }, found) => {
      await underWay
      const taken = await action(() => take(found, code, asked as Context))
      if (taken) tell(taken)
      else answer.value = undefined
      if (!taken?.isCounted && (taken?.sound === 'error' || taken?.isRefused))
        scanner.refuse(code, taken.title, { goods: taken.goods })
    },
    {
      antiRepeatWindow,
      countsUnderSheets: true,
      context,
      keep,
      endsWithWindow,
      endsWithSignIn,
      lookUp: ({ code, context: asked }) => lookUp(code, asked as Context),
      onLate: ({ code }) => void (answer.value = { title: code, note: t('inquiring', '查询中') }),
      onError(error, { code }) {
        // Without a status nobody was asked: the page itself takes no code now, and says why.
        const isRefused =
          (error instanceof ServerError || (error instanceof ReportedError && !error.status)) &&
          error.outcome === 'refused'
        answer.value = refusal(isRefused ? error.message : t('notFoundScanAgain', '没有查到，请再扫一次'), code)
        if (!isRefused) showError(error)
      },
    },
  )

  /** For work that takes over what was scanned: codes on their way come in first, later ones wait for its end. */
  async function alone<T>(work: () => Promise<T>) {
    await scanner.settled()
    const done = action(work)
    underWay = done.catch(() => {})
    return done
  }
  let isStepping = false

  usePage().onLeave(scanner.mayLeave)

  // Its sound alone would not say that a piece is missing from the count.
  watch(scanner.scanFeedback, ({ type, message }) => {
    if (type === 'repeat')
      answer.value = {
        sound: 'shortage',
        title: t('perhapsReadTwice', '刚刚扫过，如是另一件请再扫一次'),
        note: message,
      }
  })

  return {
    answer,
    tell,
    waiting: scanner.waiting,
    refused: scanner.refused,
    forget: scanner.forget,
    confirmRefused: scanner.confirmRefused,
    alone,
    /** What a button does alone, once the user has seen what didn't count: a second tap before its end does nothing. */
    step: (work: () => Promise<unknown>) => async () => {
      if (isStepping) return
      isStepping = true
      await alone(async () => (await scanner.confirmRefused()) && work()).finally(() => (isStepping = false))
    },
    /** Reads while nothing is done here. What has been begun meanwhile may be missing in the answer, which then is nothing. */
    async whileIdle<T>(read: () => Promise<T>) {
      if (open || scanner.waiting.length) return undefined
      const before = begun
      const found = await read()
      return begun === before ? found : undefined
    },
    clear: () => void (answer.value = undefined),
    searchSacn: scanner.initNativeScan,
    /** Takes what was typed, and then the focus from the search box: the next code comes from the scanner again. */
    handleQuery(text: string) {
      if (text) scanner.pushScanCode(text)
      else toast(t('codeIsEmpty', '条码不能为空'))
      scanner.focus()
    },
  }
}

/** What `ScanDesk` needs of them. */
export type Codes = Omit<ReturnType<typeof useCodes<unknown, unknown>>, 'alone' | 'step' | 'whileIdle'>
