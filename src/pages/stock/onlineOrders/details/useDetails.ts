import { reactive, ref } from 'vue'
import { call, ServerError, showError } from '@/api'
import { useBillTexts } from '@/bills/texts'
import { useTyped } from '@/changes'
import { patch } from '@/common'
import { dialogs, StoppedWaiting, toast, usePage, withLongLoading } from '@/platform'
import { logisticsRequest, usePicks } from '@/select'
import { maskConsignee, noteMasks } from '../consignee'
import { setAllChannelsInvoiceReviewStorage, setallChannelsInvoiceMainDataBack } from '../kept'
import { needsCertificate } from '../omniNote'
import { certificateFault, newCertificate, type Certificate } from './certificates'

/**
 * The details of an order's delivery: who delivers it, by which carrier, and the papers of the person who fetches it. Nothing
 * takes effect until it is confirmed.
 */
export function useDetails() {
  const page = usePage()
  const t = useBillTexts()
  // The order names its consignee, so it is removed from the storage at once.
  const pageInput = setAllChannelsInvoiceReviewStorage.take()
  // After a reload the stored order is gone, so the page returns to the order's page with what was typed here.
  if (!pageInput) {
    page.onShow(() => {
      setallChannelsInvoiceMainDataBack.set(typed.takeOwn())
      return page.stack.back()
    })
  }
  const parameter = pageInput && maskConsignee([pageInput.data], noteMasks)[0]
  const isLocked = !!pageInput?.defaParams.checkSuccessState
  const isCarrierLocked = isLocked || !!pageInput?.defaParams.isLocked
  const hasCertificates = !!parameter && needsCertificate(parameter)

  const certificateList = ref<Certificate[]>(pageInput?.data.certificateList ?? [])
  const deltedIds = pageInput?.data.deltedIds ?? []
  const isChanged = ref(false)
  /** The certificate that is being written, and the place of the row that it will replace. */
  const form = reactive({ isOpen: false, index: -1, row: newCertificate() })

  /** Until the stored ones are known, an empty list would say that there are none. */
  let isListKnown = !!pageInput?.data.certificateList
  async function queryCertificate() {
    try {
      const ask = () =>
        call.post<Certificate[] | null>('omsPort', `OmsSoManagement/QueryCertificate?soId=${parameter!.id}`)
      certificateList.value = (await withLongLoading(t('loading', '加载中'), ask())) ?? []
      isListKnown = true
    } catch (error) {
      // Carrier and deliverer can be chosen without the certificates.
      if (error instanceof StoppedWaiting) return
      if (!(error instanceof ServerError)) return showError(error)
      const { error: refusal } = (error.details ?? {}) as { error?: { details?: string } }
      await dialogs.alert({ content: [error.message, refusal?.details].filter(Boolean).join('\n') })
    }
  }
  if (hasCertificates && !pageInput.data.certificateList) void queryCertificate()

  function edit(fields: object) {
    patch(parameter!, fields)
    isChanged.value = true
  }
  const { pick } = usePicks({
    employee: ([{ employeeName }]) => edit({ deliverer: employeeName }),
    logisticsCompany: ([{ id, contactName }]) => edit({ logisticsId: id, logisticsName: contactName }),
  })

  function changes() {
    const { deliverer, logisticsId, logisticsName } = parameter!
    const certificates =
      hasCertificates && (isListKnown || certificateList.value.length)
        ? { certificateList: certificateList.value, deltedIds }
        : {}
    return { deliverer, logisticsId, logisticsName, ...certificates }
  }
  const typed = useTyped({ about: 'address', held: () => (isChanged.value ? changes() : undefined), t })

  return {
    t,
    parameter,
    isLocked,
    isCarrierLocked,
    hasCertificates,
    certificateList,
    form,

    chooseDeliverer: () =>
      pick({
        key: 'employee',
        control: 'employee',
        leftProp: '',
        params: {
          DeptId: [],
          DeptName: '',
          EmployeeCode: '',
          EmployeeName: '',
          Mobile: '',
          OuName: '',
          SearchKey: '',
          ShopName: '',
          Sorting: '',
          StockId: '',
          OuId: [parameter!.ouId],
          ShopId: [],
          Status: 1,
          TypeId: [2],
        },
      }),
    chooseCompany: () =>
      pick({
        ...logisticsRequest('logisticsCompany', 'applicationForAllocation', parameter!.ouId),
        titleLangKey: 'logisticsCompany',
        title: t('chooseLogistics', '选物流公司'),
      }),

    addCertificate: () => patch(form, { isOpen: true, index: -1, row: newCertificate() }),
    changeCurrentInfo: (row: Certificate, index: number) => patch(form, { isOpen: true, index, row: { ...row } }),
    async removeCertificate(row: Certificate) {
      if (
        !(await dialogs.destroy(
          t('deleteCertificateAsk', '删除 {0} 的证件？', row.certificateName),
          t('Delete', '删除'),
        ))
      )
        return
      certificateList.value = certificateList.value.filter((other) => other !== row)
      if (row.id) deltedIds.push(row.id)
      isChanged.value = true
    },
    handleConformAdd() {
      const fault = certificateFault(
        form.row,
        certificateList.value.filter((_row, index) => index !== form.index),
        t,
      )
      if (fault) return toast(fault)
      const row = { ...form.row, certificateCode: form.row.certificateCode.trim() }
      certificateList.value =
        form.index < 0
          ? [...certificateList.value, row]
          : certificateList.value.map((other, index) => (index === form.index ? row : other))
      patch(form, { isOpen: false, index: -1, row: newCertificate() })
      isChanged.value = true
    },

    async confirm() {
      if (isChanged.value) setallChannelsInvoiceMainDataBack.set(changes())
      isChanged.value = false
      await page.stack.back()
    },
  }
}
