import { computed, ref, shallowRef } from 'vue'
import { call, isUnanswered, showError } from '@/api'
import { reviewLog, type ReviewStep } from '@/bills'
import { refreshSet } from '@/lists'
import { toast, usePage, withLoading } from '@/platform'
import { layOver, useRecordForm } from '@/records'
import { kept } from '@/store'
import { useStoreTexts } from '@/storeTerminal'
import { feedbackRows, signed, type Arrival, type Feedback } from './feedback'

interface RequestDocument {
  manualCode?: string
  billTypeId: number
  groupId: number
  shopId: number
}
interface ArrivedGoods {
  skuId: number
  productName: string
  productCode: string
  specName?: string
  unitName?: string
  inQty?: number
  qty?: number
}
const blank = ({ invCode, sBillNo }: Arrival): Feedback => ({
  id: 0,
  invCode,
  sbillCode: sBillNo,
  signedStatus: 0,
  feedback: '',
  attachList: [],
})

/** A shop signs for what has come of a request: normally, or with what is wrong. */
export function useFeedback() {
  const { query } = usePage()
  const t = useStoreTexts()
  /** Messages name only the request. */
  const row = ref({ sBillNo: query.text('id'), ...query.json<Arrival>('data') } as Arrival)
  const isNew = ref(!Number(query.text('isPage')) && !!row.value.invCode)
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const document = shallowRef<RequestDocument>()
  const goods = shallowRef<ArrivedGoods[]>([])
  const log = shallowRef<ReviewStep[]>([])
  const status = computed(() => row.value.checkStatus)
  const isOpen = () => status.value === undefined || [0, 2].includes(Number(status.value))
  const form = useRecordForm<Feedback>({
    record: blank(row.value),
    rows: feedbackRows,
    isEditable: () => state.value === 'ready' && isOpen(),
    t,
  })
  const path = (method: string) => `StSignedFeedback/${method}`

  /** A new one was sent, and nobody has answered. */
  let isUnsure = false
  /** What was said when the user began. */
  let base = blank(row.value)

  /** What was said of this arrival. A request that comes in parts has more than one answer. */
  async function ofThis() {
    const found = await call.get<Feedback | null>('storeterminal', path('GetInfo'), { sbillCode: row.value.sBillNo })
    if (found && !row.value.invCode) Object.assign(row.value, { ...found, sBillNo: found.sbillCode })
    if (found?.invCode === row.value.invCode) return found
    return isNew.value && !isUnsure ? undefined : fromList()
  }

  /** Where the request answers with what was said of another part of it, the list has this one. */
  async function fromList() {
    const { ouId, invCode } = row.value
    const { items } = await call.post<{ items: Feedback[] | null }>('storeterminal', path('GetSignedList'), {
      routeName: 'signForFeedback',
      ouIds: [ouId],
      shopIds: [],
      billNo: invCode,
      checkStatusLst: [0, 1, 2, 3, 4],
      SkipCount: 0,
      MaxResultCount: 10,
    })
    return items?.find((one) => one.invCode === invCode && Array.isArray(one.attachList))
  }

  const whole = (record: Feedback): Feedback => ({
    ...record,
    attachList: record.attachList ?? [],
    feedback: record.feedback ?? '',
  })
  function show(record: Feedback) {
    base = whole(record)
    Object.assign(form, { record: whole(record), isChanged: false, faults: [] })
    row.value = { ...row.value, checkStatus: record.checkStatus }
    isNew.value = false
  }

  async function getPageData() {
    state.value = 'loading'
    try {
      const found = await ofThis()
      const { sBillNo, invCode } = row.value
      const [request, lines] = await Promise.all([
        call.post<RequestDocument>('storeterminal', `PostSaleOrder/Get?DoCode=${encodeURIComponent(sBillNo)}`),
        call.get<{ pagedResultDtoList?: { items: ArrivedGoods[] | null } }>(
          'inventoryPort',
          'InvOtherInManagement/GetOtherInForPrintByBillCode',
          { billCode: invCode },
        ),
      ])
      document.value = request
      goods.value = lines.pagedResultDtoList?.items ?? []
      if (found) show(found)
      // Nothing may be saved over what wasn't seen.
      state.value = found || isNew.value ? 'ready' : 'failed'
      if (found)
        log.value = await reviewLog({ id: found.id, kind: { pageKey: 'signForFeedback' } }, { quiet: true }).catch(
          () => [],
        )
    } catch (error) {
      showError(error)
      state.value = 'failed'
    }
  }
  void getPageData()

  function sent({ id, feedback, signedStatus, attachList }: Feedback): object {
    const { manualCode = '', billTypeId: sbillTypeId, groupId, shopId } = document.value!
    const { ouId, saleDnCode, sBillNo: sbillCode, inQty, invCode, waybillCode } = row.value
    return {
      id,
      manualCode,
      sbillTypeId,
      groupId,
      shopId,
      ouId,
      saleDnCode,
      sbillCode,
      inQty,
      invCode,
      waybillCode,
      applicant: kept.userName.get(),
      feedback,
      signedStatus,
      attachList,
      checker: '',
      checkStatus: 0,
      checkTime: new Date(),
      billCode: '',
    }
  }

  async function store() {
    // The one that nobody answered for may be there, and a colleague may have added photos.
    const now = isNew.value && !isUnsure ? undefined : await ofThis()
    const record: Feedback = now
      ? { ...layOver(base, JSON.parse(JSON.stringify(form.record)), whole(now)), id: now.id }
      : form.record
    isUnsure = true
    try {
      const { errorCode, errorMsg } = await call.post<{ errorCode: number; errorMsg?: string }>(
        'storeterminal',
        path(record.id ? 'UpdateOrder' : 'CreateOrder'),
        sent(record),
      )
      isUnsure = false
      if (errorCode) throw new Error(errorMsg || t('operationFailed', '操作失败'))
    } catch (error) {
      isUnsure = isUnanswered(error)
      throw error
    }
    form.isChanged = false
    refreshSet()
    await getPageData()
  }

  async function run(deed: () => Promise<unknown>, done: [string, string]) {
    try {
      await withLoading(t('loading', '加载中'), deed)
      toast(t(...done))
    } catch (error) {
      showError(error)
    }
  }

  return {
    t,
    row,
    form,
    state,
    goods,
    log,
    status,
    isOpen,
    getPageData,
    handleSave: () =>
      form.isEditable && document.value && form.isSound() ? run(store, ['SaveSuccess', '保存成功']) : undefined,
    maySubmit: () => form.isEditable && !isNew.value && !form.isChanged,
    send: () =>
      run(async () => {
        const isNormal = form.record.signedStatus === signed.normal
        try {
          if (isNormal) await call.post('storeterminal', path('Audit'), { id: form.record.id, auitStatus: 1 })
          else
            await call.put(
              'storeterminal',
              `${path('UpdateStatus')}?sbillCode=${encodeURIComponent(row.value.sBillNo)}`,
            )
        } finally {
          // Without an answer it may have been done all the same.
          refreshSet()
          await getPageData()
        }
        // The service is told only which request it belongs to, and that may have come in several parts.
        if (state.value === 'ready' && isOpen())
          throw new Error(t('feedbackNotSubmitted', '这张签收反馈单还没有提交，请再试一次'))
      }, ['TJCG', '提交成功']),
  }
}
