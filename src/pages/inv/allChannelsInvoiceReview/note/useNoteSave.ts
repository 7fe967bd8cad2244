import { computed, shallowRef } from 'vue'
import { call, showError } from '@/api'
import type { PageOfRows } from '@/components'
import { dialogs, toast } from '@/platform'
import { setAllChannelsInvoiceReviewStorage, setallChannelsInvoiceMainDataBack } from '../kept'
import { buttonDisabled2, needsCertificate, ownStockId, type OmniNote } from '../omniNote'
import type { Note } from './useNote'

interface Company {
  value: number
  text: string
}

/** Carrier, waybill, who delivers, and the certificates of whoever fetches the goods. */
export function useNoteSave({ id, t, page, state, step, look, loadData }: Note) {
  const companies = shallowRef<Company[]>([])

  async function getLogisticsName() {
    if (companies.value.length) return
    const { items } = await call.post<PageOfRows<{ id: number; contactName: string }>>(
      'basicPort',
      'ContactSupplierManagement/GetSupplierPage',
      {
        OuId: [page.query.number('ouId') ?? ''],
        ContactWorkPropertyId: 1,
        Url: 'allChannelsInvoice',
        SearchKey: '',
        Status: 1,
        SkipCount: 0,
        MaxResultCount: 999,
      },
      { quiet: true },
    )
    companies.value = items.map((company) => ({ value: company.id, text: company.contactName }))
  }

  function edit(fields: Partial<OmniNote>) {
    Object.assign(state.parameter!, fields)
    Object.assign(state, { modifyState: true, isEdited: true })
  }

  /** The first thing that keeps the order from being saved. */
  function paramsChecker() {
    const { waybillCode, logisticsId } = state.parameter!
    const isNew = (waybillCode ?? '') !== state.originWaybillCode
    return isNew && waybillCode && !logisticsId ? t('selectLogisticsCompany', '请选择物流公司') : undefined
  }

  async function saveCertificate() {
    if (!needsCertificate(state.parameter!)) return true
    const { certificateList = [], deltedIds = [] } = state.certificates ?? {}
    try {
      await call.post('omsPort', 'OmsSoManagement/CreateOrUpdateCertificate', {
        soId: state.parameter!.id,
        isError: true,
        certificateList,
        deltedIds,
      })
      state.certificates = undefined
      return true
    } catch (error) {
      showError(error)
      return false
    }
  }

  async function save() {
    const fault = paramsChecker()
    if (fault) {
      toast(fault)
      return false
    }
    const { waybillCode, logisticsId, deliverer, ouId } = state.parameter!
    const certificates = saveCertificate()
    const isSaved = await look(t('isSaving', '保存中'), () =>
      call.post('omsPort', 'OmsDnOmniManagement/ChangeOrder', {
        id,
        waybillCode,
        logisticsId,
        operationType: 1,
        deliverer: deliverer ?? '',
        stockId: ownStockId(),
        ouId,
      }),
    )
    const isComplete = (await certificates) && isSaved
    if (isSaved)
      Object.assign(state, { modifyState: !isComplete, isEdited: !isComplete, originWaybillCode: waybillCode ?? '' })
    return isComplete
  }

  page.onShow(() => {
    setallChannelsInvoiceMainDataBack.take(({ certificateList, deltedIds, ...fields }) => {
      if (certificateList) state.certificates = { certificateList, deltedIds: deltedIds ?? [] }
      edit(fields)
    })
    // Colleagues pack, too: whoever comes back sees how it stands now.
    if (!state.isEdited) void loadData()
    getLogisticsName().catch(() => {})
  })
  page.onLeave(() => !state.isEdited || dialogs.discard())

  return {
    companies,
    edit,
    /** Carrier and waybill can't be changed. */
    isLocked: computed(
      () => step.value === 'print' || !step.value || buttonDisabled2(state.parameter!, state.checkSuccessState),
    ),
    async save() {
      if (await save()) toast(t('SaveSuccess', '保存成功'), { icon: 'success' })
    },
    /** Changes come first: what follows goes by what the back end knows. */
    saveFirst: async () => !state.modifyState || save(),

    goMore() {
      const { deliverer, logisticsId, logisticsName } = state.parameter!
      const data = { ...state.original!, deliverer, logisticsId, logisticsName, ...state.certificates }
      return page.openWith(
        setAllChannelsInvoiceReviewStorage,
        { data, defaParams: { checkSuccessState: state.checkSuccessState } },
        '/pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewMore',
      )
    },
  }
}
export type NoteSave = ReturnType<typeof useNoteSave>
