import { ref, shallowRef } from 'vue'
import { call, ServerError, rowsFrom } from '@/api'
import { refreshSet, useAttempt } from '@/changes'
import { fullMomentText } from '@/common'
import { dialogs, events, toast } from '@/platform'
import { deliveryPrint, printBill, type PrintRecord } from '@/print'
import { kept } from '@/store'
import { getTaoBaoDecryptLogDto } from '../desensitization'
import { deliver, fetchNote, isSelfPickUp, needsCertificate, ownStockId } from '../omniNote'
import type { Note } from './useNote'
import type { NoteSave } from './useNoteSave'

interface Reason {
  itemName: string
  itemValue: number
}

/** The actions on an online order, from accepting it to printing it. */
export function useNoteActions(
  { id, t, page, state, stage, accepts, act, look, loadData, shipped }: Note,
  { saveFirst }: NoteSave,
) {
  const singleReason = shallowRef<Reason[]>([])
  const isRejecting = ref(false)
  const trackingData = shallowRef<{ acceptTime: string; remark: string }[]>([])
  const code = () => encodeURIComponent(state.parameter!.billCode)

  /** Accepts the order, or rejects it for a reason. */
  async function orderhandler(isRef: boolean, reason?: Reason) {
    isRejecting.value = false
    if (!(await accepts(isRef ? t('acceptOrder', '接单') : t('rejectOrder', '拒单')))) return
    const answer = {
      isBatch: false,
      employeeID: kept.USER_INFO.get()?.employeeId ?? null,
      soId: [id],
      isRef,
      remark: reason?.itemName ?? '',
      isEmpCommonType: Number(kept.platformType.get()) === 1,
      rejectReasonId: reason?.itemValue ?? '',
      stockId: ownStockId(),
    }
    if (!(await act(t('loading', '加载中'), () => call.post('omsPort', 'OmsSoManagement/RefAndAcc', answer)))) return
    toast(isRef ? t('orderSuccessfully', '接单成功') : t('fromSingleSuccessful', '拒单成功'))
    events.emit('omniNoteChanged')
    await loadData()
  }

  /** A carrier is paid for each waybill. */
  const courier = useAttempt<boolean, string>({
    name: `courier:${id}`,
    async find() {
      const { waybillCode } = (await fetchNote(id)).fields
      return waybillCode ? { result: waybillCode } : 'missing'
    },
    t,
    texts: { doing: ['CallingLogistics', '正在呼叫物流'] },
  })

  return {
    orderhandler,
    singleReason,
    isRejecting,
    trackingData,

    async askReason() {
      const load = async () => {
        const reasons = await call.get<Reason[] | null>('basicPort', 'DataDictionary/GetDictItem', {
          dictName: 'OMS_RejectReason',
        })
        // Reason 1 is for orders that nobody accepts.
        singleReason.value = (reasons ?? []).filter(({ itemValue }) => Number(itemValue) !== 1)
      }
      if (singleReason.value.length || (await look(t('loading', '加载中'), load))) isRejecting.value = true
    },

    async obtainElectronicBill() {
      if (!(await saveFirst())) return
      let existingWaybillCode: string | null | undefined
      const outcome = await courier.run(
        async () => {
          existingWaybillCode = (await fetchNote(id)).fields.waybillCode
          return true
        },
        async () => {
          // A colleague has already requested the waybill, and stuck it on the box.
          if (existingWaybillCode) return existingWaybillCode
          const waybillCode = await call.post<string>('omsPort', 'OmsDnOmniManagement/GetCourierNumber', {
            soId: id,
            taoBaoDecryptLogDto: getTaoBaoDecryptLogDto(),
            stockId: ownStockId(),
          })
          if (!waybillCode) throw new ServerError(t('noWaybillCode', '物流公司没有返回运单号，请换一家或手工填写'))
          return waybillCode
        },
      )
      if (outcome) toast(t('getSuccess', '获取成功！'))
      await loadData()
    },

    async cancelElectronicBill() {
      const { waybillCode } = state.parameter!
      if (
        !(await dialogs.destroy(
          t('cancelWaybillAsk', '运单号 {0} 将作废。', waybillCode ?? ''),
          t('cancelLogistics', '取消物流'),
          t('goBack', '返回'),
        ))
      )
        return
      if (!(await accepts(t('cancelLogistics', '取消物流')))) return
      const cancel = () => call.post('omsPort', `OmsWaveManagement/CancelOrder?Order=${code()}&stockId=${ownStockId()}`)
      if (!(await act(t('TODOLAN', '取消物流中'), cancel))) return
      toast(t('logisticsCancelled', '取消物流成功'))
      await loadData()
    },

    getTrackingData: () =>
      look(t('SaleOrderPage004', '获取数据中'), async () => {
        const route = await call.post<{ acceptTime: string; remark: string }[] | null>(
          'omsPort',
          `OmsWaveManagement/OrderRoute?order=${code()}`,
        )
        trackingData.value = (route ?? []).map((entry) => ({ ...entry, acceptTime: fullMomentText(entry.acceptTime) }))
      }),

    async check() {
      const { parameter, goodsCode } = state
      if (!(await saveFirst())) return
      const queryStorage = () => call.post('omsPort', `OmsDnOmniManagement/QueryProductStorage?soId=${parameter!.id}`)
      if (needsCertificate(parameter!) && !(await look(t('loading', '加载中'), queryStorage))) return
      const shownCode = goodsCode ? `&pickupCode=${encodeURIComponent(goodsCode)}` : ''
      await page.stack.open(`/pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewCheck?id=${id}${shownCode}`)
    },

    async emptyQty() {
      if (
        !(await dialogs.destroy(
          t('emptyCheckAsk', '已复核的数量会全部清空，需要重新扫描。'),
          t('emptyCheckQty', '清空复核数量'),
        ))
      )
        return
      const empty = () =>
        call.post('omsPort', 'OmsDnOmniCheckManagement/EmptyCheckQty', { id: state.parameter!.billCode })
      if (!(await act(t('emptyNumber', '正在清空复核数量'), empty))) return
      refreshSet()
      await loadData()
    },

    /** Sends the goods, or hands them to the customer who fetches them. */
    async checkOperation() {
      const isPickUp = isSelfPickUp(state.parameter!)
      const selfCode = isPickUp ? state.goodsCode.trim() : ''
      // Orders from a till have no pickup code. A service that needs one says so itself.
      if (isPickUp && !selfCode) {
        const content = t('noPickupCode', '没有输入提货码，仍要提货？')
        if (!(await dialogs.confirm({ content, confirmText: t('pickUp', '提货') }))) return
      }
      if (!(await saveFirst())) return
      if (!(await accepts(isPickUp ? t('pickUp', '提货') : t('deliverGoods', '发货')))) return
      let hasGone = false
      const text = isPickUp ? t('PickingUpTheGoods', '正在提货') : t('isTheDelivery', '正在发货')
      const isDone = await act(
        text,
        async () => ({ isShipped: hasGone } = await deliver(state.parameter!, { isHandSend: true, selfCode })),
      )
      // Without an answer the order itself says whether it was sent.
      if (!isDone) return stage.value === 'shipped' && shipped()
      if (!hasGone) return toast(t('nothingShipped', '还没有发货，请核对单据后再试'))
      toast(isPickUp ? t('toTheSuccess', '自提成功') : t('successfulDelivery', '发货成功'), { icon: 'success' })
      await shipped()
    },

    async handlePrintCLodop() {
      // An entered waybill is saved first, since the printed note goes into the parcel. Printing alone doesn't accept an order.
      if (stage.value === 'open' && state.isEdited && !(await saveFirst())) return
      const { dnOmniDtlBasicDto: lines, soExtDto } = state.parameter!
      return printBill({
        allowed: true,
        isModified: state.isEdited,
        service: 'omsPort',
        template: 'OmsDnOmniManagement/Print',
        async record() {
          const [printed] = rowsFrom<PrintRecord>(
            await call.post('omsPort', 'OmsDnOmniManagement/DnOmniPrint', { ids: [id] }),
          )
          return deliveryPrint(printed, { lines, preDeliveryTime: soExtDto?.orderPreDeliveryTime })
        },
        printed: (count) =>
          call
            .post('omsPort', 'OmsDnOmniManagement/PintCountUpdate', [{ printType: 1, id, count }], { quiet: true })
            .catch(() => {}),
      })
    },
  }
}
