import { computed, reactive } from 'vue'
import { reasonOf, showError } from '@/api'
import { useBillTexts } from '@/bills/texts'
import { acceptChanges, differences, isRefusal, mayStillArrive } from '@/changes'
import { FLOAT_CALC, serverTime } from '@/common'
import { usePagedList } from '@/components'
import { dialogs, storedFamily, toast, usePage, withLoading } from '@/platform'
import {
  boxWith,
  hasAll,
  isSame,
  openBoxes,
  waveCalls,
  wholeBox,
  type Wave,
  type WaveBill,
  type WaveBox,
  type WaveLine,
} from './wave'

/** When waves were confirmed without an answer, by their number: nobody knows yet what has become of them. */
const unanswered = storedFamily<number>('waveConfirmed:', { in: 'local', until: 'signOut' })

const factsOf = ({ boxes }: Wave) =>
  boxes.map(({ boxCode, receiptQty, qty }) => ({ key: boxCode, label: boxCode, text: `${receiptQty} / ${qty}` }))

/** The boxes of a wave, one of them in work. Everything that is received is written on the back end at once. */
export function useWave() {
  const page = usePage()
  const t = useBillTexts()
  const state = reactive({
    currentWave: undefined as Wave | undefined,
    currentBox: undefined as WaveBox | undefined,
    tab: 'boxes' as 'boxes' | 'lines' | 'bills',
  })
  const loading = <T>(work: () => Promise<T>) => withLoading('loading...', work)

  const bills = usePagedList<WaveBill, string | undefined>({
    query: () => state.currentWave?.waveNo,
    fetch: async ({ skip, take, signal, query }) =>
      query
        ? waveCalls.bills(query, { skipCount: skip, maxResultCount: take }, { signal })
        : { items: [], totalCount: 0 },
  })
  const lines = usePagedList<WaveLine, string | undefined>({
    query: () => state.currentBox?.boxCode,
    // All that a box holds: a piece without an answer is looked for in it.
    pageSize: wholeBox,
    fetch: async ({ skip, take, signal, query }) =>
      query
        ? waveCalls.lines(state.currentBox!, { skipCount: skip, maxResultCount: take }, { signal })
        : { items: [], totalCount: 0 },
  })

  let reading = Promise.resolve()
  const readLines = () => (reading = lines.refresh())
  /** Waits for the lines of the box as it is now; later nobody can know whether a piece has come since. */
  async function knownLines() {
    await reading
    if (lines.failed.value) await readLines()
    return !lines.failed.value
  }

  function boxRowClick(box?: WaveBox) {
    Object.assign(state, { currentBox: box, tab: box ? 'lines' : 'boxes' })
    page.rename({ code: box?.boxCode ?? state.currentWave?.waveNo ?? '' })
    void readLines()
  }

  /** The wave's last box was received on this device, and not on a colleague's: whoever does that confirms the wave. */
  let isDoneHere = false
  /** Until a wave is confirmed, its goods are in no books. Answers whether it may go: where the confirmation fails, it stays. */
  async function leaveWave() {
    const wave = state.currentWave
    if (!wave || !isDoneHere || openBoxes(wave).length) return true
    return confirmDelivery(t('waveReceived', '{0} 各箱已收完。', wave.waveNo))
  }
  page.onLeave(leaveWave)

  /** Loads a wave by its number or by the code of one of its boxes, which is then the one in work. Answers whether it did. */
  async function enterWave(code: string) {
    const wave = await loading(() => waveCalls.wave(code))
    if (wave.waveNo !== state.currentWave?.waveNo) {
      if (!(await leaveWave())) return false
      isDoneHere = false
    }
    state.currentWave = wave
    void bills.refresh()
    boxRowClick(isSame(wave.waveNo, code) ? undefined : boxWith(wave, code))
    void tellUnanswered(wave)
    return true
  }

  /** Shows what has become of the boxes, by colleagues too. */
  function showShared(wave: Wave) {
    Object.assign(state, { currentWave: wave, currentBox: state.currentBox && boxWith(wave, state.currentBox.boxCode) })
    if (state.currentBox) void readLines()
    void tellUnanswered(wave)
  }

  /** The boxes as they stand now. */
  async function getBoxData() {
    const wave = await loading(() => waveCalls.wave(state.currentWave!.waveNo))
    showShared(wave)
    return wave
  }

  /** Goes on with the next box that is still to be received. */
  async function reviewedHandler() {
    // Without an answer the boxes tell it the next time that they are read.
    isDoneHere = true
    const wave = await getBoxData()
    const open = openBoxes(wave)
    isDoneHere = !open.length
    boxRowClick(open.find(({ status }) => status === 0))
  }

  /**
   * Says what is still to be done for a wave that was confirmed: a transfer whose goods differ from what was sent doesn't
   * come in by itself. One piece too many and another one missing show in the boxes' lines alone. Answers nothing for a wave that
   * isn't confirmed, as far as its transfers tell.
   */
  async function stillWaiting({ waveNo, boxes }: Wave, isConfirmed = false) {
    const whole = { skipCount: 0, maxResultCount: wholeBox }
    const [{ items: transfers }, ...found] = await Promise.all([
      waveCalls.bills(waveNo, whole, {}),
      ...boxes.map((box) => waveCalls.lines(box, whole, {})),
    ])
    // As many as were sent may have been filled in with a transfer: that says nothing while the boxes have another number.
    const more = boxes.reduce(
      (sum, { receiptQty, qty }) => FLOAT_CALC.add(sum, FLOAT_CALC.subtract(receiptQty, qty)),
      0,
    )
    const isFilledIn = more !== 0 && transfers.every(({ inQty, outQty }) => inQty === outQty)
    const hasCome = !isFilledIn && transfers.some(({ inQty }) => inQty > 0)
    if (!transfers.length || !(isConfirmed || hasCome)) return undefined
    // All of a box that was received whole has come, though its lines may lack what wasn't scanned.
    const isWhole = (at: number) =>
      boxes[at].receiptQty === boxes[at].qty &&
      found[at].items.reduce((sum, { diffQty }) => FLOAT_CALC.add(sum, diffQty), 0) > 0
    if (found.every(({ items }, at) => isWhole(at) || items.every(({ diffQty }) => !diffQty))) return ''
    const differing = transfers.filter(({ inQty, outQty }) => inQty !== outQty)
    const codes = (differing.length ? differing : transfers).map(({ billCode }) => billCode)
    return t(
      'receiptDiffers',
      '收到的商品与调出的不符，调拨入库单 {0} 还没有入库。少收时，请在“调拨入库扫描”中点“扫描完成”。',
      codes.join('、'),
    )
  }

  let isLooking = false
  /** Looks what has become of a wave whose confirmation got no answer, each time it is read: the service may be at work still. */
  async function tellUnanswered(wave: Wave, isRefused = false) {
    const note = unanswered.of(wave.waveNo)
    const at = note.get()
    if (!at || isLooking) return
    isLooking = true
    try {
      const text = await stillWaiting(wave)
      if (text !== undefined || !mayStillArrive(at)) note.remove()
      // It was confirmed: nobody is asked again. Transfers that came filled in look so anyhow: then only a refusal proves it.
      if (text || (text === '' && isRefused)) isDoneHere = false
      if (text) await dialogs.alert(text)
    } catch (error) {
      console.error(error)
    } finally {
      isLooking = false
    }
  }

  const ask = (content: string, confirmText: string) =>
    dialogs.confirm({ title: t('kindReminder', '温馨提示'), content, confirmText })
  const chooseBox = () => toast(t('PleaseSelectFirst1', '请先选择{0}', t('boxNo', '箱号')))

  /** Answers whether the user is done with the wave: it is confirmed, or is to wait. */
  async function confirmDelivery(first = ''): Promise<boolean> {
    const shown = state.currentWave!
    // Without a network the confirmation itself says so.
    const wave = await getBoxData().catch(() => shown)
    if (!wave.boxes.length) {
      chooseBox()
      return true
    }
    const news = differences(factsOf(shown), factsOf(wave))
    if (news.length && !(await acceptChanges(news, t('279Received', '确认收货'), t))) return false
    const open = openBoxes(wave).length
    const missing = open ? t('boxesMissing', '还有 {0} 箱没有收完。', open) : ''
    if (!(await ask(first + missing + t('receiptInspectionTip2', '是否确认收货？'), t('279Received', '确认收货'))))
      return true
    try {
      await withLoading(t('279Received', '确认收货'), () => waveCalls.confirm(wave))
    } catch (error) {
      if (first && isRefusal(error)) {
        // Whoever is about to leave can't settle it here, and the next wave waits.
        await dialogs.alert(reasonOf(error))
        return true
      }
      showError(error)
      // The wave may have been submitted, or a colleague was faster: the transfers tell.
      state.tab = 'bills'
      void bills.refresh()
      unanswered.of(wave.waveNo).set(serverTime().getTime())
      await tellUnanswered(wave, isRefusal(error))
      return false
    }
    unanswered.of(wave.waveNo).remove()
    const text = await loading(() => stillWaiting(wave, true)).catch(() =>
      t('receiptUnread', '没有读到调拨单，请在“调拨入库单”中核对是否已经入库。'),
    )
    await dialogs.alert([t('TaskSubmittedSuccessfully', '提交任务成功'), text].filter(Boolean).join('\n'))
    state.currentWave = undefined
    boxRowClick()
    return true
  }

  return {
    t,
    state,
    bills,
    lines,
    knownLines,
    boxRowClick,
    enterWave,
    /** A reload comes back to the box in work. */
    async begin() {
      const known = page.query.text('code')
      if (known) await enterWave(known).catch(showError)
    },
    getBoxData,
    reviewedHandler,
    chooseBox,
    showShared,
    confirmDelivery: () => confirmDelivery(),
    isReceived: computed(() => !!state.currentWave?.boxes.length && !openBoxes(state.currentWave).length),
    async clearAllData() {
      if (!(await leaveWave())) return
      state.currentWave = undefined
      boxRowClick()
    },

    async fastDelivery() {
      const box = state.currentBox
      if (!box) return chooseBox()
      const { receiptQty, qty } = box
      const counted = receiptQty ? t('takesWholeBox', '已扫 {0} / {1} 件，会按 {1} 件收。', receiptQty, qty) : ''
      const question = counted + t('receiptInspectionTip1', '是否对当前箱进行快速收货？')
      if (!(await ask(question, t('quickReceipt', '快速收货')))) return
      try {
        await loading(() => waveCalls.receiveBox(box))
      } catch (error) {
        showError(error)
      }
      // Without an answer the boxes tell whether it was done; what was refused a colleague may have done.
      await reviewedHandler().catch(showError)
      const now = boxWith(state.currentWave, box.boxCode)
      if (now && hasAll(now)) toast(t('boxComplete', '{0} 已收完', box.boxCode))
    },
  }
}
export type WaveWork = ReturnType<typeof useWave>
