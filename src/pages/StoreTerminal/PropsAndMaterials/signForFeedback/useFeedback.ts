import { computed, ref, shallowRef } from 'vue'
import { call, ServerError, showError, type Translate } from '@/api'
import { reviewLog, type ReviewStep } from '@/bills'
import { isSame, refreshSet, useAttempt, useSeen } from '@/changes'
import { tellFailure } from '@/components'
import { toast, usePage, withLoading } from '@/platform'
import { useRecordForm } from '@/records'
import { kept } from '@/store'
import { useStoreTexts } from '@/storeTerminal'
import { feedbackRows, isOpenAt, signed, type Arrival, type Feedback } from './feedback'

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
  /** The motif of what is printed: the same goods may come with several. */
  screenId?: number
  screenName?: string
  unitName?: string
  inQty?: number
  qty?: number
}
export const keyOf = ({ skuId, screenId }: ArrivedGoods) => `${skuId} ${screenId || 0}`
export const specOf = ({ specName, screenName }: ArrivedGoods) => [specName, screenName].filter(Boolean).join(' ')
const blank = ({ invCode, sBillNo }: Arrival): Feedback => ({
  id: 0,
  invCode,
  sbillCode: sBillNo,
  signedStatus: 0,
  feedback: '',
  attachList: [],
})
const whole = (record: Feedback): Feedback => ({
  ...record,
  attachList: record.attachList ?? [],
  feedback: record.feedback ?? '',
})
const qtyOf = ({ inQty, qty }: ArrivedGoods) => String(inQty ?? qty ?? '')
/** The user's own comments on an arrival, without a colleague's. */
const words = ({ signedStatus, feedback, attachList }: Feedback) => ({
  signedStatus,
  feedback: feedback ?? '',
  photos: (attachList ?? []).map(({ fileUrl }) => fileUrl),
})

const path = (method: string) => `StSignedFeedback/${method}`

const goodsOf = async (billCode?: string) =>
  (
    await call.get<{ pagedResultDtoList?: { items: ArrivedGoods[] | null } }>(
      'inventoryPort',
      'InvOtherInManagement/GetOtherInForPrintByBillCode',
      { billCode },
    )
  ).pagedResultDtoList?.items ?? []

/** Stores what a user says of an arrival, with the request that it belongs to. */
async function post(
  method: string,
  { id, feedback, signedStatus, attachList }: Feedback,
  { ouId, saleDnCode, sBillNo: sbillCode, inQty, invCode, waybillCode }: Arrival,
  { manualCode = '', billTypeId: sbillTypeId, groupId, shopId }: RequestDocument,
  t: Translate,
) {
  const { errorCode, errorMsg } = await call.post<{ errorCode: number; errorMsg?: string }>(
    'storeterminal',
    path(method),
    {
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
    },
  )
  if (errorCode) throw new ServerError(errorMsg || t('operationFailed', '操作失败'))
  return true
}

/** A shop signs for what has come of a request: normally, or with what is wrong. */
export function useFeedback() {
  const { query } = usePage()
  const t = useStoreTexts()
  /** Messages name only the request. */
  const row = ref({ sBillNo: query.text('id'), ...query.json<Arrival>('data') } as Arrival)
  const mayBeNew = !Number(query.text('isPage')) && !!row.value.invCode
  const isNew = ref(mayBeNew)
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const document = shallowRef<RequestDocument>()
  const goods = shallowRef<ArrivedGoods[]>([])
  const log = shallowRef<ReviewStep[]>([])
  const status = computed(() => row.value.checkStatus)
  const isOpen = () => isOpenAt(status.value)
  /** The user's own comments, when a colleague has signed before. */
  const unsaved = shallowRef<Feedback>()
  const form = useRecordForm<Feedback>({
    record: blank(row.value),
    rows: feedbackRows,
    isEditable: () => state.value === 'ready' && isOpen(),
    t,
  })
  const arrived = useSeen<ArrivedGoods[]>((lines) =>
    lines.map((line) => ({
      key: keyOf(line),
      label: `${line.productName} ${specOf(line)}`.trim(),
      text: qtyOf(line),
    })),
  )

  /** What was said of this arrival. A request that comes in parts may answer with what was said of another part: the list has this one. */
  async function ofThis() {
    const found = await call.get<Feedback | null>('storeterminal', path('GetInfo'), { sbillCode: row.value.sBillNo })
    if (found && !row.value.invCode) Object.assign(row.value, { ...found, sBillNo: found.sbillCode })
    if (found?.invCode === row.value.invCode) return found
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

  /** Loads what was said, and shows it. */
  async function load(show: (found: Feedback) => unknown) {
    state.value = 'loading'
    try {
      const found = await ofThis()
      const [request, lines] = await Promise.all([
        call.post<RequestDocument>(
          'storeterminal',
          `PostSaleOrder/Get?DoCode=${encodeURIComponent(row.value.sBillNo)}`,
        ),
        goodsOf(row.value.invCode),
      ])
      document.value = request
      goods.value = lines
      // Nothing may be saved over what wasn't seen.
      if (!found && !mayBeNew) throw new ServerError(t('feedbackMissing', '没有找到这张签收反馈单'))
      isNew.value = !found
      if (found) row.value = { ...row.value, checkStatus: found.checkStatus }
      await show(whole(found ?? blank(row.value)))
      state.value = 'ready'
      if (found)
        log.value = await reviewLog({ id: found.id, kind: { pageKey: 'signForFeedback' } }, { quiet: true }).catch(
          () => [],
        )
    } catch (error) {
      form.failure = error
      tellFailure(error)
      state.value = 'failed'
    }
  }
  const getPageData = () =>
    load((found) => {
      arrived.show(goods.value)
      return form.show(found)
    })
  void getPageData()

  const sendAs = (method: string, record: Feedback) => post(method, record, row.value, document.value!, t)
  const creation = useAttempt<Feedback, boolean>({
    name: () => `feedback:${row.value.invCode}`,
    async find(own) {
      const found = await ofThis()
      return found && isSame(words(found), words(own)) ? { result: true } : 'missing'
    },
    t,
  })

  /** The colleague's signature counts and is shown, with the user's own comments beside it. */
  async function giveWay() {
    unsaved.value = form.record
    refreshSet()
    await load(form.renew)
    toast(t('signedByOther', '同事已签收，您填写的内容没有保存'))
  }

  /** Each arrival has one: what a colleague has said meanwhile is what is changed. */
  async function store() {
    const earlier = await creation.settle()
    if (earlier === 'open') return
    const saving = t('saving', '保存中')
    let sent = form.record
    try {
      const now = await withLoading(saving, ofThis)
      if (now && !isOpenAt(now.checkStatus)) return await giveWay()
      if (now) {
        const merged = await form.over(whole(now), earlier === 'missing' ? undefined : earlier.note)
        if (!merged) return
        sent = merged
        await withLoading(saving, () => sendAs('UpdateOrder', sent))
      } else if (!(await creation.send(form.sending, (record) => sendAs('CreateOrder', record)))) return
    } catch (error) {
      const now = await ofThis().catch(() => undefined)
      return now && !isOpenAt(now.checkStatus) ? giveWay() : showError(error)
    }
    toast(t('SaveSuccess', '保存成功'))
    refreshSet()
    await load((found) => form.saved(sent, found))
  }

  /** Shows the user what has changed in the arrival and its comments, before it is signed. Returns whether to go on. */
  async function isRead() {
    const action = t('Submit', '提交')
    const [now, lines] = await withLoading(t('loading', '加载中'), () =>
      Promise.all([ofThis(), goodsOf(row.value.invCode)]),
    )
    goods.value = lines
    return !!now && (await arrived.accepts(lines, action, t)) && form.accepts(whole(now), action)
  }

  async function send() {
    try {
      if (!(await isRead())) return
      await withLoading(t('loading', '加载中'), async () => {
        const { id, signedStatus } = form.record
        try {
          if (signedStatus === signed.normal) await call.post('storeterminal', path('Audit'), { id, auitStatus: 1 })
          else
            await call.put(
              'storeterminal',
              `${path('UpdateStatus')}?sbillCode=${encodeURIComponent(row.value.sBillNo)}`,
            )
        } finally {
          // Without an answer it may have been done all the same.
          refreshSet()
          await load(form.renew)
        }
        // The service only gets the request it belongs to, which may have arrived in several parts.
        if (state.value === 'ready' && isOpen())
          throw new ServerError(t('feedbackNotSubmitted', '这张签收反馈单还没有提交，请再试一次'))
      })
      toast(t('TJCG', '提交成功'))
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
    unsaved,
    getPageData,
    handleSave: () => (form.isEditable && document.value && form.isSound() ? store() : undefined),
    maySubmit: () => form.isEditable && !isNew.value && !form.isChanged,
    send,
  }
}
