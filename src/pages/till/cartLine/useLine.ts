import { ref, shallowRef } from 'vue'
import { call, showError } from '@/api'
import type { StoredFile } from '@/files'
import { pageAddress, toast, usePage, withLoading } from '@/platform'
import {
  clickBatchChange,
  flavorTabs,
  iSsourceBillNo,
  refundReasons,
  returnRefundReasons,
  saveFlavorModification,
  selectsalesman,
  useCartLine,
  type FlavorTab,
  type ReturnReason,
} from '@/pos/cart'
import { employeesOf, ParameterHandle, useTillTexts } from '@/pos/counter'
import { till, type CartLine, type Employee } from '@/pos/sale'

/** One line of the cart, with everything that can be changed on it. */
export function useLine() {
  const { stack } = usePage()
  const t = useTillTexts()
  const productAttachments = shallowRef<StoredFile[]>([])
  const salespersons = shallowRef<Employee[]>([])
  const shownSheet = ref<'salesman' | 'reason'>()
  const reasons = shallowRef<ReturnReason[]>([])
  const flavors = shallowRef<FlavorTab[]>()

  async function GetProductPropertyAndAttachmentList({ productAttachments: files, productId }: CartLine) {
    const known = files as StoredFile[] | undefined
    if (known?.length) return void (productAttachments.value = known)
    const reply = await call.get<{ productAttachmentList?: StoredFile[] } | null>(
      'basicPort',
      'ProductPropertyManagement/GetProductPropertyAndAttachmentList',
      { productID: productId },
    )
    productAttachments.value = reply?.productAttachmentList ?? []
  }
  const line = useCartLine((cartLine) => {
    if (!cartLine.packageId) void GetProductPropertyAndAttachmentList(cartLine).catch(showError)
    void employeesOf(8, till()).then((found) => (salespersons.value = found ?? []), showError)
    void flavorTabs(cartLine).then(
      (tabs) => (mayChangeFlavor.value = tabs.length > 0),
      () => {},
    )
  })

  async function openSalesmen() {
    if (line.value!.qty < 0 && iSsourceBillNo(line.value!) && !ParameterHandle('SD0205')) return
    if (!salespersons.value.length) {
      // The salespersons are still being loaded, or loading them failed, so they are requested again.
      const found = await load(() => employeesOf(8, till()))
      if (!found) return
      salespersons.value = found
    }
    if (salespersons.value.length) shownSheet.value = 'salesman'
    else toast(t('NoSalesperson', '没有营业员'), { position: 'bottom' })
  }

  const mayChangeFlavor = ref(false)
  const load = async <T>(ask: () => Promise<T>) =>
    withLoading(t('LoadingText', '数据查询中，请稍候'), ask).catch(showError)
  return {
    t,
    line,
    productAttachments,
    salespersons,
    shownSheet,
    reasons,
    flavors,
    mayChangeFlavor,
    openSalesmen,
    changeBatch: () => clickBatchChange(line.value!),
    openCodes: () =>
      stack.open(pageAddress('/pages/mobilePOS/uniqueCodeList/uniqueCodeList', { line: line.value!.lineId })),
    openGifts: () => stack.open(pageAddress('/pages/mobilePOS/giftModify/giftModify', { line: line.value!.lineId })),
    async openReasons() {
      reasons.value = (await load(refundReasons)) ?? []
      if (reasons.value.length) shownSheet.value = 'reason'
      else toast(t('notData', '没有可用数据'))
    },
    openFlavors: async () => void (flavors.value = (await load(() => flavorTabs(line.value!))) ?? undefined),
    saveFlavors: (tabs: FlavorTab[]) => saveFlavorModification(tabs, line.value!),
    chooseSalesman(id: number) {
      selectsalesman(
        line.value!.lineId,
        salespersons.value.find((employee) => employee.id === id)!,
      )
      shownSheet.value = undefined
    },
    chooseReason(id: number) {
      returnRefundReasons(
        reasons.value.find((reason) => reason.id === id)!,
        line.value!.lineId,
      )
      shownSheet.value = undefined
    },
  }
}
