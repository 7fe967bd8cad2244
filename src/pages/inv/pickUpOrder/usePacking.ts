import { computed, onScopeDispose, reactive, watch } from 'vue'
import { call, ServerError, showError } from '@/api'
import { useBillTexts } from '@/bills'
import { isOpen } from '@/changes'
import { FLOAT_CALC } from '@/common'
import { dialogs, takeWindowLock, storage, usePage, withLoading } from '@/platform'
import { openBoxes, packingEnterType } from './kept'
import { automatic, isSealed, piecesIn, type Box, type BoxLine, type PickUpOrder } from './packing'
import { findBox, findLines, getOrderInfo, linesIn, path } from './requests'
import { useSealing } from './useSealing'

/** A pick-up order and the box that is being packed. The open box lives on this device until it is sealed. */
export function usePacking() {
  const page = usePage()
  const t = useBillTexts()
  const state = reactive({
    orderInfo: undefined as PickUpOrder | undefined,
    boxInfo: undefined as Box | undefined,
    boxData: [] as BoxLine[],
    isAntiScan: false,
    enterType: packingEnterType.get() ?? automatic,
    isListOpen: false,
  })
  const openBoxOf = (order: PickUpOrder) => openBoxes.of(order.billCode)
  watch(
    () => [state.boxInfo, state.boxData] as const,
    ([boxInfo, boxData]) => {
      if (state.orderInfo)
        openBoxOf(state.orderInfo).set(boxInfo && !isSealed(boxInfo) ? { boxInfo, boxData } : undefined)
    },
    { flush: 'sync' },
  )

  const loading = <T>(work: () => Promise<T>) => withLoading(t('loading', '加载中'), work)

  const seals = useSealing(() => state.orderInfo, t)
  const { sealing, tellSealed, isSealedHere } = seals

  /** Ends this window's hold on its order. */
  let letGo = () => {}
  let isClosed = false
  onScopeDispose(() => {
    isClosed = true
    letGo()
  })
  /** One window packs an order: two would write over each other's pieces. */
  async function holdOrder(order: PickUpOrder) {
    const box = openBoxOf(order)
    const end = await takeWindowLock(box.name)
    if (!end)
      throw new ServerError(t('packedInOtherWindow', '拣货单 {0} 已在另一个窗口打开，请在那里装箱', order.billCode))
    letGo = () => void box.written().then(end)
    if (isClosed) letGo()
    // Another window may have packed it since this one was opened.
    await storage.readAgain()
  }

  const openBox = async (boxInfo: Box) =>
    void Object.assign(state, { boxInfo, boxData: await linesIn(state.orderInfo!.id, boxInfo) })

  /** Makes the next box, or opens the order's own of this code. Without an answer there may be one: the list tells. */
  async function createBox(boxCode = '') {
    const order = state.orderInfo!
    try {
      const { isCreate, ...box } = await loading(() =>
        call.post<Box & { isCreate: boolean }>('inventoryPort', path('CreatePickUpBoxCode'), {
          pickUpOrderId: order.id,
          boxCode,
        }),
      )
      if (isCreate) {
        Object.assign(state, { boxInfo: box, boxData: [] })
        order.boxQty += 1
      } else await loading(() => openBox(box))
      return true
    } catch (error) {
      showError(error)
      if (isOpen(error)) state.isListOpen = true
      return false
    }
  }

  /** The box that this device has begun for the order, unless it is sealed or gone. */
  async function restoreBox(order: PickUpOrder) {
    const kept = openBoxOf(order).get()
    if (!kept) return false
    const { boxCode } = kept.boxInfo
    const box = await findBox(order.id, boxCode)
    if (!box || isSealed(box)) {
      const own = { boxCode, packed: kept.boxData }
      const isOurs = !!box && (!kept.boxData.length || (await isSealedHere(own)))
      openBoxOf(order).remove()
      sealing.forget()
      if (box && !isOurs) await tellSealed(own)
      if (!box && kept.boxData.length)
        await dialogs.alert(
          t(
            'openBoxGone',
            '箱 {0} 已被删除，里面的 {1} 件需要重新装箱。',
            kept.boxInfo.boxCode,
            piecesIn(kept.boxData),
          ),
        )
      return false
    }
    order.pickUpQty = FLOAT_CALC.add(order.pickUpQty, piecesIn(kept.boxData))
    Object.assign(state, { boxInfo: box, boxData: kept.boxData })
    return true
  }

  function leaveOrder() {
    letGo()
    Object.assign(state, { orderInfo: undefined, boxInfo: undefined, boxData: [] })
    page.rename({ billCode: '' })
  }

  /** Loads an order, with the box that was open here or, where boxes come by themselves, the next one. */
  async function enterOrder(billCode: string) {
    const order = await loading(async () => {
      const found = await getOrderInfo(billCode)
      await holdOrder(found)
      return found
    })
    Object.assign(state, { orderInfo: undefined, boxInfo: undefined, boxData: [] })
    state.orderInfo = order
    page.rename({ billCode: order.billCode })
    if (order.isBusinessError) void dialogs.alert(order.businessErrorMes ?? '')
    try {
      if (await loading(() => restoreBox(state.orderInfo!))) return
    } catch (error) {
      // The next box would take the place of the one that is still open here.
      leaveOrder()
      throw error
    }
    if (state.enterType === automatic && order.pickUpStatus !== 3 && order.pickUpQty !== order.qty) await createBox()
  }

  /** The order's line for these goods, as it stands now. */
  const findLine = async (skuOrBarcode: string) => (await findLines(state.orderInfo!.id, skuOrBarcode, 1)).at(0)

  /** The order, with what colleagues have packed of the goods in the open box. */
  async function read(options?: { quiet: boolean }) {
    const [order, lines] = await Promise.all([
      getOrderInfo(state.orderInfo!.billCode, options),
      state.boxData.length && !isSealed(state.boxInfo) ? findLines(state.orderInfo!.id, '', 9999, options) : [],
    ])
    return { order, lines }
  }

  function showShared({ order, lines }: Awaited<ReturnType<typeof read>>) {
    if (order.id !== state.orderInfo?.id) return
    if (lines.length)
      state.boxData = state.boxData.map((line) => ({
        ...line,
        allPickUpQtyNotThis: lines.find(({ skuId }) => skuId === line.skuId)?.pickUpQty ?? line.allPickUpQtyNotThis,
      }))
    const open = isSealed(state.boxInfo) ? 0 : piecesIn(state.boxData)
    state.orderInfo = { ...order, pickUpQty: FLOAT_CALC.add(order.pickUpQty, open) }
    if (order.pickUpStatus !== 3 || !state.boxInfo || isSealed(state.boxInfo)) return
    // Nothing more goes into a packed order.
    Object.assign(state, { orderInfo: order, boxInfo: undefined, boxData: [], isListOpen: false })
    void dialogs.alert(
      t('packedMeanwhile', '这张拣货单已由同事装箱完成。') +
        (open ? t('piecesLeftOver', '当前箱里的 {0} 件没有计入，请取出。', open) : ''),
    )
  }

  /** The order as the back end has it, and what is in the open box. */
  const reload = async () => showShared(await read())

  return {
    t,
    page,
    state,
    loading,
    ...seals,
    openBox,
    createBox,
    enterOrder,
    findLine,
    read,
    showShared,
    reload,
    isComplete: computed(() => !!state.orderInfo && state.orderInfo.pickUpQty === state.orderInfo.qty),
    /** Leaves no box open here. Where boxes come by themselves, the next one follows. */
    async moveOn() {
      Object.assign(state, { boxInfo: undefined, boxData: [] })
      const { pickUpStatus, pickUpQty, qty } = state.orderInfo!
      if (state.enterType === automatic && pickUpStatus !== 3 && pickUpQty < qty) await createBox()
    },
    leaveOrder,
  }
}
export type Packing = ReturnType<typeof usePacking>
