import { computed, onScopeDispose, reactive, watch } from 'vue'
import { call, ServerError, showError } from '@/api'
import { useBillTexts } from '@/bills'
import { isOpen, useAttempt, type Found } from '@/changes'
import { FLOAT_CALC } from '@/common'
import type { PageOfRows } from '@/components'
import { dialogs, onlyHere, storage, usePage, withLoading } from '@/platform'
import { openBoxes, packingEnterType } from './kept'
import {
  areNamed,
  automatic,
  contentsOf,
  haveSameCodes,
  isSealed,
  piecesIn,
  type Box,
  type BoxLine,
  type OrderLine,
  type PickUpOrder,
} from './packing'

export const path = (method: string) => `InvPickUpOrderManagement/${method}`

/** A box on its way to be sealed, with what was packed into it here. */
export interface Sealing {
  boxCode: string
  packed: BoxLine[]
}
/**
 * With whose pieces a box was sealed. "same": with as many of the same goods, which may be a colleague's, who has packed another
 * carton with this label.
 */
type Sealed = 'ours' | 'same' | 'theirs'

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
    const end = await onlyHere(box.name)
    if (!end)
      throw new ServerError(t('packedInOtherWindow', '拣货单 {0} 已在另一个窗口打开，请在那里装箱', order.billCode))
    letGo = () => void box.written().then(end)
    if (isClosed) letGo()
    // Another window may have packed it since this one was opened.
    await storage.readAgain()
  }

  /** The order's box of this code, if there is one. */
  async function getExsitBoxInfo(accurateBoxCode: string) {
    const ask = { id: state.orderInfo!.id, accurateBoxCode, skipCount: 0, maxResultCount: 1 }
    const { items } = await call.post<PageOfRows<Box>>('inventoryPort', path('BoxPaging'), ask)
    return items[0] as Box | undefined
  }

  async function linesIn(box: Box) {
    const { items } = await call.post<{ items: Omit<BoxLine, 'boxCode'>[] }>(
      'inventoryPort',
      path('QueryPickUpBoxDtl'),
      { id: state.orderInfo!.id, boxIds: [box.id] },
    )
    return items.map((line) => ({ ...line, boxCode: box.boxCode }))
  }
  const openBox = async (boxInfo: Box) => void Object.assign(state, { boxInfo, boxData: await linesIn(boxInfo) })

  /** What was refused may have been done before, or on another device. */
  async function findSealed({ boxCode, packed }: Sealing): Promise<Found<Sealed>> {
    const box = await getExsitBoxInfo(boxCode)
    if (!isSealed(box)) return 'missing'
    const lines = await linesIn(box!)
    if (contentsOf(lines) !== contentsOf(packed)) return { result: 'theirs' }
    return { result: areNamed(packed) && areNamed(lines) ? (haveSameCodes(lines, packed) ? 'ours' : 'theirs') : 'same' }
  }
  /** It lives as long as the open box does. */
  const sealing = useAttempt<Sealing, Sealed>({
    name: () => `seal:${state.orderInfo?.billCode}`,
    find: findSealed,
    refusesTwins: true,
    outlivesSignIn: true,
    t,
  })

  /** Only the clerk sees how many cartons there are. Going back decides nothing. */
  async function isOnlyBox(boxCode: string) {
    return dialogs.choose({
      title: t('isItTheSameBox', '是同一箱吗？'),
      content: t('sameBoxSealed', '箱 {0} 已经封箱，里面的商品和您装的一样。同事可能用同一箱号装了另一箱。', boxCode),
      confirmText: t('onlyThisBox', '只有这一箱'),
      cancelText: t('anotherBoxToo', '还有另一箱'),
    })
  }

  const tellSealed = ({ boxCode, packed }: Sealing) =>
    dialogs.alert(
      t(
        'boxSealedElsewhere',
        '箱 {0} 已在另一台设备上封箱，本机装入的 {1} 件没有计入，需要重新装箱。',
        boxCode,
        piecesIn(packed),
      ),
    )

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

  /** Whether a sealed box holds what was packed here. What never went out from here was sealed by somebody else. */
  async function isSealedHere(own: Sealing) {
    if (sealing.last()?.note.boxCode !== own.boxCode) return false
    const found = await findSealed(own)
    if (typeof found !== 'object') return false
    return found.result === 'same' ? (await isOnlyBox(own.boxCode)) === true : found.result === 'ours'
  }

  /** The box that this device has begun for the order, unless it is sealed or gone. */
  async function restoreBox(order: PickUpOrder) {
    const kept = openBoxOf(order).get()
    if (!kept) return false
    const { boxCode } = kept.boxInfo
    const box = await getExsitBoxInfo(boxCode)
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

  const getOrderInfo = (billCode: string, options?: { quiet: boolean }) =>
    call.get<PickUpOrder>('inventoryPort', path('GetByBillCode'), { billCode }, options)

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
    if (await loading(() => restoreBox(state.orderInfo!))) return
    if (state.enterType === automatic && order.pickUpStatus !== 3 && order.pickUpQty !== order.qty) await createBox()
  }

  async function findLines(skuOrBarcode: string, maxResultCount: number, options?: { quiet: boolean }) {
    const ask = {
      id: state.orderInfo!.id,
      productCode: '',
      productName: '',
      skuOrBarcode,
      skipCount: 0,
      maxResultCount,
    }
    const { pagedResultDtoList } = await call.post<{ pagedResultDtoList: PageOfRows<OrderLine> }>(
      'inventoryPort',
      path('ProductPaging'),
      ask,
      options,
    )
    return pagedResultDtoList.items
  }
  /** The order's line for these goods, as it stands now. */
  const findLine = async (skuOrBarcode: string) => (await findLines(skuOrBarcode, 1))[0] as OrderLine | undefined

  /** The order, with what colleagues have packed of the goods in the open box. */
  async function read(options?: { quiet: boolean }) {
    const [order, lines] = await Promise.all([
      getOrderInfo(state.orderInfo!.billCode, options),
      state.boxData.length && !isSealed(state.boxInfo) ? findLines('', 9999, options) : [],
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
    getExsitBoxInfo,
    sealing,
    findSealed,
    isOnlyBox,
    tellSealed,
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
    leaveOrder() {
      letGo()
      Object.assign(state, { orderInfo: undefined, boxInfo: undefined, boxData: [] })
      page.rename({ billCode: '' })
    },
  }
}
export type Packing = ReturnType<typeof usePacking>
