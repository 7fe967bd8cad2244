import { ref, watch } from 'vue'
import { ReportedError, ServerError, showError, useTexts } from '@/api'
import { toast, usePage } from '@/platform'
import type { Scan } from './keys'
import type { StoredCounts } from './keptCodes'
import type { CameraPause } from './cameraPage'
import { useLastAnswer } from './scanFeedback'
import { playSound, type Clip } from './sounds'
import { isMasked, useScanner } from './useScanner'

/** The result of a scan. It stays on the screen until the next one, so that nobody has to hurry or to close it. */
export interface CodeAnswer {
  /** The sound, which also decides the colour. Undefined while the code is being looked up. */
  sound?: Extract<Clip, 'success' | 'error' | 'shortage'>
  title: string
  /** A function is evaluated for as long as the answer is shown: a price or a quantity may change meanwhile. */
  note?: string | (() => string | undefined)
  /** The goods of a refused scan, since nobody recognises them by their number. */
  goods?: string
  /** What the user can do about a refused scan. The list of refused codes shows it in full. */
  advice?: string
  /** A button that opens a page for such a code. */
  way?: { text: string; go: () => unknown }
  count?: number | (() => number | undefined)
  /** The piece didn't count, although the sound isn't that of an error. */
  isRefused?: boolean
  /** This piece has already been counted: nothing is missing. */
  isCounted?: boolean
}

/** The result for a code that doesn't count. */
export const refusal = (title: string, code: string): CodeAnswer => ({ sound: 'error', title, note: code })

interface Options<Found, Context> {
  /** Finds what a code stands for. Several are looked up in parallel. */
  lookUp: (code: string, context: Context) => Promise<Found>
  /** Counts a code and returns the result: one after the other, in the order of the scans. Undefined for one that no longer matters. */
  take: (
    found: Found,
    code: string,
    context: Context,
    scan: Scan,
  ) => Promise<CodeAnswer | undefined> | CodeAnswer | undefined
  /** A name under which uncounted codes are stored, for the next window; with `endsWithWindow` only for a reload. */
  storageName?: string
  /** For counts that are stored apart from the codes, and not at the same moment. */
  counts?: StoredCounts
  endsWithWindow?: boolean
  /** The page's counts are removed at sign-out, and so are its codes. */
  endsWithSignIn?: boolean
  /** The same code again within this time (ms) is the same piece scanned twice. */
  antiRepeatWindow?: number
  /** `take` counts each piece by a request: see `useScanner`. */
  sendsEach?: boolean
  /** What the camera does after a code. By default it pauses and continues, since most of these pages count pieces. */
  cameraPause?: CameraPause
  /** Returns the purpose of a code. Called when the code arrives, since the purpose may change while the code waits. */
  context?: () => Context
}

/** Handles the codes from scanner, camera and search box, for a page that shows the result of each. `ScanDesk` is its screen. */
export function useCodes<Found, Context = undefined>({
  lookUp,
  take,
  storageName,
  counts,
  endsWithWindow,
  endsWithSignIn,
  antiRepeatWindow = 1000,
  sendsEach,
  cameraPause = 2000,
  context,
}: Options<Found, Context>) {
  const t = useTexts('ShopTools')
  const { answer, stays } = useLastAnswer<CodeAnswer>()
  /** How many actions were started here, and how many of them are still running. */
  let startedCount = 0
  const runningCount = ref(0)

  async function runAction<T>(work: () => Promise<T> | T) {
    startedCount++
    runningCount.value++
    try {
      return await work()
    } finally {
      runningCount.value--
    }
  }

  function tell(newAnswer: CodeAnswer) {
    if (newAnswer.sound) playSound(newAnswer.sound)
    answer.value = newAnswer
    if (newAnswer.sound !== 'success') navigator.vibrate?.(400)
  }

  const scanner = useScanner<Found>(
    async (scan, found) => {
      const { code, context: scanContext } = scan
      const codeAnswer = await runAction(() => take(found, code, scanContext as Context, scan))
      if (codeAnswer?.sound === 'success' && stays(scan)) playSound('success')
      else if (codeAnswer) tell(codeAnswer)
      else answer.value = undefined
      if (!codeAnswer?.isCounted && (codeAnswer?.sound === 'error' || codeAnswer?.isRefused))
        scanner.refuse(code, codeAnswer.title, { goods: codeAnswer.goods, advice: codeAnswer.advice })
    },
    {
      antiRepeatWindow,
      sendsEach,
      cameraPause,
      countsUnderSheets: true,
      waits: () => runningCount.value > 0 || isMasked(),
      context,
      storageName,
      counts,
      endsWithWindow,
      endsWithSignIn,
      lookUp: ({ code, context: scanContext }) => lookUp(code, scanContext as Context),
      onLate(scan) {
        if (!stays(scan)) answer.value = { title: scan.code, note: t('inquiring', '查询中') }
      },
      onError(error, { code }) {
        // An error without a status doesn't come from the back end. The page itself can't accept codes now, and its
        // message says why.
        const isRefused =
          (error instanceof ServerError || (error instanceof ReportedError && !error.status)) &&
          error.outcome === 'refused'
        answer.value = refusal(isRefused ? error.message : t('notFoundScanAgain', '没有查到，请再扫一次'), code)
        if (!isRefused) showError(error)
      },
    },
  )

  /**
   * Runs work that needs everything that was scanned. Waiting codes are counted first, and later codes wait until the
   * work is done. Never call this while a mask is shown, because codes wait then.
   */
  async function alone<T>(work: () => Promise<T>) {
    await scanner.settled()
    return runAction(work)
  }
  let isStepping = false

  usePage().onLeave(scanner.mayLeave)

  // Shows a message, because the sound alone wouldn't say that a piece may be missing from the count.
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
    /**
     * Returns a button's handler, which runs `work` once the user has seen the refused codes. `action` names it in
     * their dialog. A second tap before its end does nothing.
     */
    step: (work: () => Promise<unknown>, action?: string) => async () => {
      if (isStepping) return
      isStepping = true
      await alone(async () => (await scanner.confirmRefused(action)) && work()).finally(() => (isStepping = false))
    },
    /**
     * Loads data while no scan or action is running. Returns undefined if one has begun meanwhile, because the data may
     * not include it.
     */
    async whileIdle<T>(read: () => Promise<T>) {
      if (runningCount.value || scanner.waiting.length) return undefined
      const countBefore = startedCount
      const found = await read()
      return startedCount === countBefore ? found : undefined
    },
    takeLate: scanner.takeLate,
    clear: () => void (answer.value = undefined),
    searchSacn: scanner.initNativeScan,
    closeCamera: scanner.closeCamera,
    /** Takes a typed code. */
    handleQuery(text: string) {
      if (text) scanner.pushScanCode(text)
      else toast(t('codeIsEmpty', '条码不能为空'))
    },
  }
}

/** The part of `useCodes` that `ScanDesk` uses. */
export type Codes = Omit<ReturnType<typeof useCodes<unknown, unknown>>, 'alone' | 'step' | 'takeLate' | 'whileIdle'>
