import { getCurrentInstance, onMounted, onScopeDispose, shallowReactive, watch, watchEffect } from 'vue'
import { ReportedError, showError, useTexts } from '@/api'
import { mayBeDone } from '@/changes'
import { dialogs, toast, usePage } from '@/platform'
import { openDialogs } from '@/platform/feedback/dialogs'
import { countPanels } from '@/platform/feedback/focus'
import { loadingText } from '@/platform/feedback/loading'
import { useCameraPage, type CameraPause } from './cameraPage'
import { connect, disconnect, type Receiver } from './receivers'
import { initNativeScan } from './inputs'
import { KeyReader } from './keyReader'
import type { RefusedCode, Scan, ScanSource } from './keys'
import { useKeptCodes, type StoredCounts } from './keptCodes'
import { refusedCodes } from './refusedCodes'
import { answerScan, useScanFeedback } from './scanFeedback'
import { ScanQueue } from './scanQueue'
import { playSound, soundLeft } from './sounds'

export interface ScannerOptions<Found = unknown> {
  /**
   * Finds what a code stands for, without changing anything: codes are looked up in parallel, while `consume` gets them one by
   * one in the order of the scans, with the result.
   */
  lookUp?: (scan: Scan) => Promise<Found> | Found
  /** A name under which codes without an answer are stored, for the next window. */
  storageName?: string
  /** For counts that are stored apart from the codes, and not at the same moment. */
  counts?: StoredCounts
  /** The page's counts end with its window, and so do its codes: they only survive a reload. */
  endsWithWindow?: boolean
  /** The page's counts are removed at sign-out. Otherwise counts and codes wait for the next user. */
  endsWithSignIn?: boolean
  /** Keys that are closer together than this come from a scanner. A longer gap ends the code. Default: 40 ms. */
  splitThreshold?: number
  /** How long an unfinished code waits for its next key. Default: 500 ms. */
  bufferTimeout?: number
  /** If the same code arrives again within this time, it is a repeat and changes nothing. Default: 1000 ms. */
  antiRepeatWindow?: number
  /** A pause between two codes. Default: 10 ms. */
  queueDelay?: number
  /** What the camera does after a code. By default it closes, since the result is shown on the page below it. */
  cameraPause?: CameraPause
  /** Stored with each code when it arrives, since a choice may change while the code waits for `consume`. */
  context?: () => unknown
  /** If false, the page doesn't keep the focus for the scanner, which then only works while no field has the focus. */
  enableFocusLock?: boolean
  /** Set if the page shows a dialog for each code. A code that is scanned meanwhile waits until that is closed. */
  asksAboutEach?: boolean
  /**
   * Set if `consume` sends a request for each piece. Its response takes at least 200 ms, so the next request may be
   * sent while the sound of the last piece still plays.
   */
  sendsEach?: boolean
  /** While this returns true, codes wait. By default while a mask is shown, which stops taps but not a scanner. */
  waits?: () => boolean
  /** Scans count even while a sheet is open. By default they don't, since they would change the page behind it. */
  countsUnderSheets?: boolean
  /** false: the page plays its own sounds. */
  enableFeedback?: boolean
  /** Called for a scan without any content. */
  onEmpty?: () => void
  /** Called after the "waiting" sound, when a code has had no result for a while. */
  onLate?: (scan: Scan) => void
  /** The text for a refused code, where the error's own message isn't meant for users. */
  reasonOf?: (error: unknown) => string
  /** Called when `consume` throws; without it the user sees the error's message. */
  onError?: (error: unknown, scan: Scan) => void
}

export const isMasked = () => loadingText.value !== undefined

function makeAnchor() {
  const anchor = document.createElement('input')
  anchor.className = 'scan-anchor'
  // A scanner needs no soft keyboard, which would also hide the keys from the app.
  anchor.inputMode = 'none'
  anchor.autocomplete = 'off'
  anchor.autocapitalize = 'off'
  anchor.spellcheck = false
  anchor.tabIndex = -1
  anchor.style.cssText =
    'position:absolute;top:0;left:0;width:1px;height:1px;padding:0;border:0;opacity:0;pointer-events:none;font-size:16px'
  return anchor
}

/** The result for a code that the last window has already counted. */
const alreadyCounted = Symbol('alreadyCounted')

/** How long (ms) a closing window may take to end. Its own requests fail then, which is no refusal of a code. */
const longestEnd = 10_000
let goesAt = 0
for (const event of ['beforeunload', 'pagehide']) window.addEventListener(event, () => (goesAt = Date.now()))

/**
 * Brings the codes of every scanner to this page, one at a time and in the order of their arrival, while the page is visible.
 * `consume` may take its time; when it throws, the scan counts as refused and the next one follows.
 */
export function useScanner<Found = unknown>(
  consume: (scan: Scan, found: Found) => unknown,
  options: ScannerOptions<Found> = {},
) {
  const { isShown, stack } = usePage()
  const t = useTexts('ShopTools')
  const { scanFeedback, feedback } = useScanFeedback(options.enableFeedback !== false)
  let hasEnded = false
  /** Whether a dialog is asking the user about uncounted codes. These codes continue to be counted meanwhile. */
  let isLeaving = false
  /** The codes that the user has agreed to lose. They still count if another question keeps the page open. */
  let givenUp: Scan[] = []

  const refused = shallowReactive<RefusedCode[]>([])
  /**
   * A refused piece that was counted after all needs no warning. A code that was refused after this scan belongs to
   * another piece.
   */
  function forget(scan?: Pick<Scan, 'code' | 'at'>) {
    for (let at = refused.length - 1; at >= 0; at--)
      if (!scan || (refused[at].code === scan.code && refused[at].at <= scan.at)) refused.splice(at, 1)
  }

  /** Keeps a refused code visible, since the next scan replaces its message. */
  function refuse(code: string, reason: string, more: Pick<RefusedCode, 'scan' | 'goods' | 'advice'> = {}) {
    refused.push({ code, reason, at: Date.now(), ...more })
    // The list of refused codes is hidden behind the camera page, so a toast shows the reason.
    if (camera.isOpen.value) toast(reason)
  }
  /**
   * The last code whose look-up was finished. An error after the look-up may mean that the piece was counted all the
   * same.
   */
  let lastConsumed: Scan | undefined
  let isAsking = false

  function handleFailure(error: unknown, scan: Scan) {
    const reason = error instanceof Error ? error.message : String(error)
    const hasNoAnswer = Date.now() - goesAt < longestEnd && lastConsumed !== scan && mayBeDone(error)
    // A piece that has already been counted isn't missing.
    if ((error as { isCounted?: boolean } | undefined)?.isCounted) forget(scan)
    else refuse(scan.code, options.reasonOf?.(error) ?? reason, hasNoAnswer ? { scan } : {})
    feedback('error', reason)
    if (options.onError) options.onError(error, scan)
    else showError(error)
  }

  const keptCodes = options.storageName ? useKeptCodes(options.storageName, options) : undefined
  const { lookUp } = options

  /** Codes from before a dialog or another page opened wait until it is closed, and are never lost. */
  const isHeld = () =>
    !hasEnded &&
    (openDialogs.length > (isLeaving ? 1 : 0) || !isActive() || !!stack.opening || (options.waits ?? isMasked)())

  const queue = new ScanQueue({
    antiRepeatWindow: options.antiRepeatWindow || 1000,
    queueDelay: options.queueDelay || 10,
    soundLeft: () => Math.max(0, soundLeft() - (options.sendsEach ? 200 : 0)),
    lookUp: lookUp && (async (scan) => ((await keptCodes?.isCounted(scan)) ? alreadyCounted : lookUp(scan))),
    async consume(scan, found) {
      if (found === alreadyCounted) return
      lastConsumed = scan
      const refusedBefore = [...refused]
      isAsking = !!options.asksAboutEach
      await Promise.resolve(consume(scan, found as Found)).finally(() => (isAsking = false))
      if (refused.some((entry) => entry.code === scan.code && !refusedBefore.includes(entry))) return
      forget(scan)
      keptCodes?.holdUntilWritten(scan)
    },
    late(scan) {
      // Only reports a slow network, not codes that wait for a dialog or another page.
      if (openDialogs.length || !isActive()) return
      if (options.enableFeedback !== false) playSound('waiting')
      options.onLate?.(scan)
    },
    repeated: ({ code }) => feedback('repeat', code),
    failed: handleFailure,
    isHeld,
  })

  keptCodes?.follow(queue, refused)

  /** Before the scanned goods are passed on: asks about refused codes until the user has seen them. */
  async function confirmRefused(action = t('goOnWithout', '继续')): Promise<boolean> {
    const listedCodes = [...refused]
    if (!listedCodes.length) return true
    const codes = refusedCodes(listedCodes)
    const goesOn = await dialogs.confirm({
      title: t('codesRefused', '{0} 个条码没有计入', codes.length),
      content: codes
        .map(({ code, reason, goods, times }) => {
          const text = reason.includes(code) ? reason : `${goods ?? code} ${reason}`
          return times > 1 ? `${text} (${t('refusedTimes', '{0} 次', times)})` : text
        })
        .join('\n'),
      confirmText: action,
      cancelText: t('goBack', '返回'),
    })
    // Keeps codes that were refused while the dialog was open, because it didn't show them.
    refused.splice(0, refused.length, ...refused.filter((one) => !listedCodes.includes(one)))
    return goesOn && confirmRefused(action)
  }

  /** For a page whose codes are lost when it is left: waits a moment, and then asks. */
  async function mayLeave() {
    return (await hasAnswers()) && confirmRefused(t('leaveAnyway', '仍然离开'))
  }

  async function hasAnswers() {
    if (queue.waiting.length) await Promise.race([queue.settled(), new Promise((resolve) => setTimeout(resolve, 300))])
    const waitingCount = queue.waiting.length
    if (!waitingCount) return true
    const refusedCountBefore = refused.length
    isLeaving = true
    const leaves = await dialogs.confirm({
      content: t('leaveOpenCodes', '还有 {0} 个条码没有查到，离开后不会计入。', waitingCount),
      confirmText: t('leaveAnyway', '仍然离开'),
      cancelText: t('goOnWaiting', '继续等待'),
      // The dialog closes once all codes are handled. If one of them was refused, the page stays open, so that the user
      // sees it.
      until: queue.settled().then(() => refused.length <= refusedCountBefore),
    })
    isLeaving = false
    if (leaves) {
      givenUp = queue.waiting.map(({ scan }) => scan)
      await queue.counted()
    }
    return leaves
  }

  const scanOf = (code: string, source: ScanSource = 'EXTERNAL', timestamp = performance.now()): Scan => ({
    code,
    timestamp,
    source,
    at: Date.now(),
    context: options.context?.(),
  })

  /** The number of open sheets when this scanner was mounted. A sheet that receives codes itself doesn't block them. */
  let ownPanels = 0
  function pushScanCode(text: string, source: ScanSource = 'EXTERNAL', timestamp?: number) {
    const code = typeof text === 'string' ? text.replace(/\p{Cc}/gu, '').trim() : ''
    if (!code) return options.onEmpty?.()
    const scan = scanOf(code, source, timestamp)
    const isScanned = source !== 'EXTERNAL' && source !== 'CAMERA_NATIVE'
    const isCovered = isScanned && !options.countsUnderSheets && countPanels() > ownPanels
    if (isAsking || (!openDialogs.length && !isCovered)) return queue.push(scan)
    // Shown above the dialog, since the page is behind it.
    const reason = openDialogs.length
      ? t('noScanUnderDialog', '提示框打开时不能扫码，请处理后再扫一次')
      : t('scanInPopup', '请先关闭弹窗，再扫一次')
    toast(reason, { position: 'bottom' })
    // A page that plays its own sounds doesn't hear about this code, so the sound is played here.
    if (options.enableFeedback === false) answerScan('error')
    handleFailure(new ReportedError(reason, 'refused', 0), scan)
  }

  const camera = useCameraPage(
    () => options.cameraPause || 'close',
    (code) => pushScanCode(code, 'CAMERA_NATIVE'),
  )
  const isActive = () => isShown.value || camera.isOpen.value

  const anchor = makeAnchor()
  watchEffect(() => anchor.setAttribute('aria-label', t('scannerInput', '扫码枪输入')))
  const keys = new KeyReader(anchor, {
    splitThreshold: options.splitThreshold || 40,
    bufferTimeout: options.bufferTimeout || 500,
    code: (code, timestamp) => pushScanCode(code, 'HID_KEYBOARD', timestamp),
    unfinished(text) {
      feedback('warning', text)
      toast(t('codeUnfinished', '扫码不完整：请在扫码枪设置中打开“回车”后缀，再扫一次'))
    },
  })
  anchor.addEventListener('input', (event) => keys.input(event))

  const receiver: Receiver = { anchor, keys, locksFocus: options.enableFocusLock !== false, take: pushScanCode }
  function follow() {
    keys.reset()
    if (isActive()) connect(receiver)
    else disconnect(receiver)
  }
  const instance = getCurrentInstance()!
  onMounted(() => {
    const root = instance.proxy!.$el as Node
    const page = root.parentElement?.closest('.page') ?? document.body
    page.prepend(anchor)
    ownPanels = countPanels()
    follow()
  })
  // Also runs after the camera page has closed, because the focus must then return to the scanner's input.
  watch([isActive, isShown], follow, { flush: 'post' })
  // A step may show several masks and dialogs, and no code may be counted between two of them.
  watch(isHeld, (is) => is || setTimeout(() => void queue.run()), { flush: 'sync' })
  onScopeDispose(() => {
    hasEnded = true
    keys.reset()
    disconnect(receiver)
    anchor.remove()
    const isGivenUp = (scan: Scan) => givenUp.includes(scan)
    const droppedScans = queue.drop((scan) => isGivenUp(scan) || !options.counts?.outlivePage)
    const lostCount = droppedScans.filter((scan) => !isGivenUp(scan)).length
    void queue.run()
    if (!lostCount) return
    answerScan('error')
    toast(t('codesRefused', '{0} 个条码没有计入', lostCount))
  })

  return {
    /** The codes that have no answer yet. */
    waiting: queue.waiting,
    /** The codes that didn't count, until `forget`. */
    refused,
    refuse,
    forget,
    confirmRefused,
    mayLeave,
    /** Adds a code that the page got in another way. */
    pushScanCode,
    /** Adds a code that was scanned a while ago for something else. It is no repeat. */
    takeLate: (code: string) => queue.take(scanOf(code)),
    /** The result of the last scan, shown for a moment: `type` is empty, success, error, warning or repeat. */
    scanFeedback,
    /** Answers a scan with sound, vibration and `scanFeedback`. */
    feedback,
    /** Resolves when every code scanned so far has been handled: for a page that passes its work on. Never call it within `consume`. */
    settled: () => queue.settled(),
    openCamera: camera.openCamera,
    closeCamera: camera.closeCamera,
    /** For a scan icon. Starts the device's own scan service or, if it has none, the camera. */
    initNativeScan: () => initNativeScan(camera.openCamera),
  }
}
