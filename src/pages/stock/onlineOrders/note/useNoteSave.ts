import { computed, shallowRef } from 'vue'
import { call, showError, rowsFrom } from '@/api'
import { isSame, resolve, useTyped } from '@/changes'
import { patch } from '@/common'
import { toast, withLoading } from '@/platform'
import { setAllChannelsInvoiceReviewStorage, setallChannelsInvoiceMainDataBack } from '../kept'
import {
  buttonDisabled2,
  factsOfFields,
  fetchNote,
  fieldsOf,
  needsCertificate,
  ownStockId,
  type NoteFields,
  type OmniNote,
} from '../omniNote'
import type { Note } from './useNote'

interface Company {
  value: number
  text: string
}

async function loadCompanies(ouId: number | undefined): Promise<Company[]> {
  const query = {
    OuId: [ouId ?? ''],
    ContactWorkPropertyId: 1,
    Url: 'allChannelsInvoice',
    SearchKey: '',
    Status: 1,
    SkipCount: 0,
    MaxResultCount: 999,
  }
  const companies = rowsFrom<{ id: number; contactName: string }>(
    await call.post('basicPort', 'ContactSupplierManagement/GetSupplierPage', query, { quiet: true }),
  )
  return companies.map((company) => ({ value: company.id, text: company.contactName }))
}

/** Saves carrier, waybill, deliverer, and the certificates of the person who fetches the goods. */
export function useNoteSave({ id, t, page, state, stage, seen, look, loadData }: Note) {
  const companies = shallowRef<Company[]>([])

  /** A message may open the order without its organisation. */
  async function getLogisticsName() {
    if (!companies.value.length)
      companies.value = await loadCompanies(state.parameter?.ouId || page.query.number('ouId'))
  }

  function edit(fields: Partial<OmniNote>) {
    patch(state.parameter!, fields)
    patch(state, { modifyState: true, isEdited: true })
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

  /** Applies the user's changes to the order's current state. A colleague may have requested the waybill and stuck it on the box. */
  async function takeOver() {
    const [shown, typed] = [state.shown, fieldsOf(state.parameter!)]
    let now: NoteFields | undefined
    await look(t('isSaving', '保存中'), async () => (now = (await fetchNote(id)).fields))
    if (!now) return false
    // A waybill belongs to its carrier.
    const together = isSame(typed.logisticsId, now.logisticsId) ? [] : [['logisticsId', 'logisticsName', 'waybillCode']]
    const merged = await resolve({ shown, typed, now, together, factsOf: (fields) => factsOfFields(fields, t), t })
    if (!merged) return false
    // Fields that the user has neither typed nor chosen must still be shown to the user.
    const untouchedEntries = Object.entries(typed).filter(([field, value]) =>
      isSame(value, shown[field as keyof NoteFields]),
    )
    seen.show({ ...state.original!, ...merged, ...Object.fromEntries(untouchedEntries) })
    patch(state, { shown: now, originWaybillCode: now.waybillCode ?? '' })
    patch(state.parameter!, merged)
    return true
  }

  async function save() {
    if (!(await takeOver())) return false
    const fault = paramsChecker()
    if (fault) {
      toast(fault)
      return false
    }
    const { waybillCode, logisticsId, deliverer, ouId } = state.parameter!
    const order = {
      id,
      waybillCode,
      logisticsId,
      operationType: 1,
      deliverer: deliverer ?? '',
      stockId: ownStockId(),
      ouId,
    }
    const [isSaved, areCertificatesSaved] = await withLoading(t('isSaving', '保存中'), () =>
      Promise.all([
        look(t('isSaving', '保存中'), () => call.post('omsPort', 'OmsDnOmniManagement/ChangeOrder', order)),
        saveCertificate(),
      ]),
    )
    const isComplete = isSaved && areCertificatesSaved
    if (isSaved) {
      const shown = fieldsOf(state.parameter!)
      patch(state, {
        shown,
        modifyState: !isComplete,
        isEdited: !isComplete,
        originWaybillCode: waybillCode ?? '',
      })
    }
    return isComplete
  }

  const unsaved = useTyped({
    about: 'address',
    held() {
      const { parameter, isEdited, shown, certificates } = state
      return parameter && isEdited ? { fields: fieldsOf(parameter), shown, certificates } : undefined
    },
    t,
  })

  async function begin() {
    await loadData()
    const unsavedChanges = state.parameter && (await unsaved.resume())
    if (!unsavedChanges) return
    edit(unsavedChanges.fields)
    patch(state, { shown: unsavedChanges.shown, certificates: unsavedChanges.certificates })
  }

  page.onShow(async () => {
    const answer = setallChannelsInvoiceMainDataBack.take()
    // Colleagues may pack the same order, so it is loaded again when the user comes back.
    if (!state.parameter) await begin()
    else if (!answer && !state.isEdited) await loadData()
    getLogisticsName().catch(() => {})
    if (!answer || !state.parameter) return
    const { certificateList, deltedIds, ...fields } = answer
    if (certificateList) state.certificates = { certificateList, deltedIds: deltedIds ?? [] }
    edit(fields)
  })

  const isLocked = computed(() => stage.value !== 'open' || buttonDisabled2(state.parameter!, state.checkSuccessState))
  return {
    companies,
    /** Loads the carriers if that failed before, and says so if there are none. */
    async askForCompanies() {
      if ((await look(t('loading', '加载中'), getLogisticsName)) && !companies.value.length)
        toast(t('noLogisticsCompany', '没有可以选择的物流公司'))
    },
    edit,
    /** Carrier and waybill can't be changed. */
    isLocked,
    async save() {
      if (await save()) toast(t('SaveSuccess', '保存成功'), { icon: 'success' })
    },
    /** Saves changes first: the next step works with what the back end has. */
    saveFirst: async () => !state.modifyState || save(),

    goMore() {
      const { deliverer, logisticsId, logisticsName } = state.parameter!
      const data = { ...state.original!, deliverer, logisticsId, logisticsName, ...state.certificates }
      return page.openWith(
        setAllChannelsInvoiceReviewStorage,
        { data, defaParams: { checkSuccessState: state.checkSuccessState, isLocked: isLocked.value } },
        '/pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewMore',
      )
    },
  }
}
export type NoteSave = ReturnType<typeof useNoteSave>
