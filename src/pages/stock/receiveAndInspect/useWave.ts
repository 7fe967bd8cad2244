import { computed, reactive } from 'vue'
import { reasonOf, showError } from '@/api'
import { useBillTexts } from '@/bills/texts'
import { confirmDespiteChanges, differences, isRefusal, mayStillArrive } from '@/changes'
import { FLOAT_CALC, patch, serverTime } from '@/common'
import { usePagedList } from '@/components'
import { dialogs, storedFamily, toast, usePage, withLoading } from '@/platform'
import {
  boxWith,
  isComplete,
  isSameCode,
  incompleteBoxes,
  waveCalls,
  wholeBox,
  type Wave,
  type WaveBill,
  type WaveBox,
  type WaveLine,
} from './wave'

/** By wave number: when a wave was confirmed without an answer. It is unknown whether that was done. */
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
    // Loads the whole box, since a piece whose scan got no answer is looked for in it.
    pageSize: wholeBox,
    fetch: async ({ skip, take, signal, query }) =>
      query
        ? waveCalls.lines(state.currentBox!, { skipCount: skip, maxResultCount: take }, { signal })
        : { items: [], totalCount: 0 },
  })

  let reading = Promise.resolve()
  const readLines = () => (reading = lines.refresh())
  /** Waits until the present lines of the box are loaded: without them nobody could tell later whether a piece was added. */
  async function knownLines() {
    await reading
    if (lines.failed.value) await readLines()
    return !lines.failed.value
  }

  function boxRowClick(box?: WaveBox) {
    patch(state, { currentBox: box, tab: box ? 'lines' : 'boxes' })
    page.rename({ code: box?.boxCode ?? state.currentWave?.waveNo ?? '' })
    void readLines()
  }

  /** Whether the wave's last box was received on this device, and not on a colleague's. If so, this user confirms the wave. */
  let isDoneHere = false
  /**
   * Asks for the confirmation, without which the goods of a wave are in no books. Returns whether the user may leave the
   * wave: not if that fails.
   */
  async function leaveWave() {
    const wave = state.currentWave
    if (!wave || !isDoneHere || incompleteBoxes(wave).length) return true
    return confirmDelivery(t('waveReceived', '{0} 各箱已收完。', wave.waveNo))
  }
  page.onLeave(leaveWave)

  /** Loads a wave by its number or by the code of one of its boxes, which becomes the current box. Returns whether that succeeded. */
  async function enterWave(code: string) {
    const wave = await loading(() => waveCalls.wave(code))
    if (wave.waveNo !== state.currentWave?.waveNo) {
      if (!(await leaveWave())) return false
      isDoneHere = false
    }
    state.currentWave = wave
    void bills.refresh()
    boxRowClick(isSameCode(wave.waveNo, code) ? undefined : boxWith(wave, code))
    void tellUnanswered(wave)
    return true
  }

  /** Shows the present state of the boxes, including colleagues' changes. */
  function showShared(wave: Wave) {
    patch(state, { currentWave: wave, currentBox: state.currentBox && boxWith(wave, state.currentBox.boxCode) })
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
    // If no answer comes, the next reading of the boxes shows whether any are left.
    isDoneHere = true
    const wave = await getBoxData()
    const remainingBoxes = incompleteBoxes(wave)
    isDoneHere = !remainingBoxes.length
    boxRowClick(remainingBoxes.find(({ status }) => status === 0))
  }

  /**
   * Says what is still to be done for a confirmed wave: a transfer isn't received automatically if its goods differ from what
   * was sent. If one piece is missing and another is too many, only the boxes' lines show it. Returns nothing for a wave that
   * isn't confirmed, as far as its transfers tell.
   */
  async function stillWaiting({ waveNo, boxes }: Wave, isConfirmed = false) {
    const paging = { skipCount: 0, maxResultCount: wholeBox }
    const [{ items: transfers }, ...linePages] = await Promise.all([
      waveCalls.bills(waveNo, paging, {}),
      ...boxes.map((box) => waveCalls.lines(box, paging, {})),
    ])
    // The received quantities of a transfer may have been filled in with those that were sent: they prove nothing while the
    // boxes have other quantities.
    const qtyDifference = boxes.reduce(
      (sum, { receiptQty, qty }) => FLOAT_CALC.add(sum, FLOAT_CALC.subtract(receiptQty, qty)),
      0,
    )
    const isFilledIn = qtyDifference !== 0 && transfers.every(({ inQty, outQty }) => inQty === outQty)
    const hasCome = !isFilledIn && transfers.some(({ inQty }) => inQty > 0)
    if (!transfers.length || !(isConfirmed || hasCome)) return undefined
    // If a box was received whole, all its goods have arrived, though its lines may lack those that weren't scanned.
    const isWhole = (at: number) =>
      boxes[at].receiptQty === boxes[at].qty &&
      linePages[at].items.reduce((sum, { diffQty }) => FLOAT_CALC.add(sum, diffQty), 0) > 0
    if (linePages.every(({ items }, at) => isWhole(at) || items.every(({ diffQty }) => !diffQty))) return ''
    const differing = transfers.filter(({ inQty, outQty }) => inQty !== outQty)
    const codes = (differing.length ? differing : transfers).map(({ billCode }) => billCode)
    return t(
      'receiptDiffers',
      '收到的商品与调出的不符，调拨入库单 {0} 还没有入库。少收时，请在“调拨入库扫描”中点“扫描完成”。',
      codes.join('、'),
    )
  }

  let isLooking = false
  /**
   * Checks what has become of a wave whose confirmation got no answer. It does so each time the wave is read, since the
   * service may still be working on it.
   */
  async function tellUnanswered(wave: Wave, isRefused = false) {
    const note = unanswered.of(wave.waveNo)
    const sentAt = note.get()
    if (!sentAt || isLooking) return
    isLooking = true
    try {
      const text = await stillWaiting(wave)
      if (text !== undefined || !mayStillArrive(sentAt)) note.remove()
      // The wave was confirmed, so the user isn't asked again. Transfers that were filled in always look like this: for them
      // only a refusal proves it.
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
  const askForBox = () => toast(t('PleaseSelectFirst1', '请先选择{0}', t('boxNo', '箱号')))

  /** Returns whether the user is done with the wave: it is confirmed, or the user has put that off. */
  async function confirmDelivery(leavingNote = ''): Promise<boolean> {
    const shownWave = state.currentWave!
    // Without a network the confirmation itself says so.
    const wave = await getBoxData().catch(() => shownWave)
    if (!wave.boxes.length) {
      askForBox()
      return true
    }
    const news = differences(factsOf(shownWave), factsOf(wave))
    if (news.length && !(await confirmDespiteChanges(news, t('279Received', '确认收货'), t))) return false
    const openBoxCount = incompleteBoxes(wave).length
    const missingText = openBoxCount ? t('boxesMissing', '还有 {0} 箱没有收完。', openBoxCount) : ''
    if (
      !(await ask(
        leavingNote + missingText + t('receiptInspectionTip2', '是否确认收货？'),
        t('279Received', '确认收货'),
      ))
    )
      return true
    try {
      await withLoading(t('279Received', '确认收货'), () => waveCalls.confirm(wave))
    } catch (error) {
      if (leavingNote && isRefusal(error)) {
        // A user who is about to leave can't solve this here, and the next wave is waiting.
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
    /** After a reload, the current box is opened again. */
    async begin() {
      const code = page.query.text('code')
      if (code) await enterWave(code).catch(showError)
    },
    getBoxData,
    reviewedHandler,
    askForBox,
    showShared,
    confirmDelivery: () => confirmDelivery(),
    isReceived: computed(() => !!state.currentWave?.boxes.length && !incompleteBoxes(state.currentWave).length),
    async clearAllData() {
      if (!(await leaveWave())) return
      state.currentWave = undefined
      boxRowClick()
    },

    async fastDelivery() {
      const box = state.currentBox
      if (!box) return askForBox()
      const { receiptQty, qty } = box
      const countedText = receiptQty ? t('takesWholeBox', '已扫 {0} / {1} 件，会按 {1} 件收。', receiptQty, qty) : ''
      const question = countedText + t('receiptInspectionTip1', '是否对当前箱进行快速收货？')
      if (!(await ask(question, t('quickReceipt', '快速收货')))) return
      try {
        await loading(() => waveCalls.receiveBox(box))
      } catch (error) {
        showError(error)
      }
      // Without an answer the boxes show whether it was done. If it was refused, a colleague may have done it.
      await reviewedHandler().catch(showError)
      const boxNow = boxWith(state.currentWave, box.boxCode)
      if (boxNow && isComplete(boxNow)) toast(t('boxComplete', '{0} 已收完', box.boxCode))
    },
  }
}
export type WaveWork = ReturnType<typeof useWave>
