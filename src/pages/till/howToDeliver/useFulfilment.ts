import { computed, ref, shallowRef } from 'vue'
import { showError } from '@/api'
import { useTyped } from '@/changes'
import { add, subtract } from '@/common/posArithmetic'
import { tellFailure } from '@/components'
import { GetAllAddressListByMember } from '@/members'
import { toast, usePage, withLoading } from '@/platform'
import { backTo, useOpenTill, useTillTexts } from '@/pos/counter'
import {
  changeDelivery,
  chosenConsignee,
  type CloudShop,
  type Consignee,
  deliverTo,
  deliveryFault,
  type DeliveryLine,
  deliveryLines,
  isCovered,
  newConsignee,
  noPickUp,
  pickUpShops,
  postage,
  coverShortages,
  type Stocks,
  stocksOf,
  consigneeAt,
} from '@/pos/delivery'
import { shareBatchesAnew } from '@/pos/goods'
import { member, saleName } from '@/pos/members'
import { due } from '@/pos/payment'
import { paymentPage } from '@/pos/returns'
import { chosenAddress, isDelivery } from '@/pos/sale'
import { missingRows } from '@/records'
import { formRows } from './formRows'

/** How the customer gets what this shop lacks: by parcel, or from another shop. Then the sale is paid. */
export function useFulfilment() {
  const { stack, onShow } = usePage()
  const t = useTillTexts()
  const consignee = shallowRef<Consignee>(newConsignee())
  const isTyped = ref(false)
  const typed = useTyped({ about: saleName, held: () => (isTyped.value ? consignee.value : undefined), t })
  const lines = computed(() => deliveryLines())
  const stocks = shallowRef<Map<number, Stocks>>()
  const failed = shallowRef<unknown>()
  /** Whether the user has tried to continue. From then on the page says what is missing. */
  const isTried = ref(false)
  const missing = computed(() => {
    const { delivery, selfShop } = consignee.value
    const rows = missingRows(formRows[delivery], consignee.value).map((row) => row.missing!)
    return [
      ...rows,
      ...(delivery === 2 && !selfShop ? [['PleaseSelectSelfPickupStore', '请输入自提店铺'] as [string, string]] : []),
    ]
  })

  async function loadStocks() {
    stocks.value = failed.value = undefined
    try {
      const stocksBySku = await stocksOf(lines.value)
      coverShortages(stocksBySku)
      // Goods that are sent from elsewhere have freed pieces in this shop's batches.
      await shareBatchesAnew()
      stocks.value = stocksBySku
    } catch (error) {
      failed.value = error
      tellFailure(error)
    }
  }

  /** Fills in the member's own address, the usual one first, unless the user has begun to type. */
  async function memberAddressList() {
    const customer = member()
    if (!customer) return
    const consigneeBefore = consignee.value
    try {
      const found = await GetAllAddressListByMember(customer.cardCode)
      const address = found.findLast(({ isDefault }) => isDefault) ?? found[0]
      if (address && consignee.value === consigneeBefore) consignee.value = consigneeAt(address)
    } catch (error) {
      showError(error)
    }
  }

  useOpenTill(async () => {
    if (!isDelivery() || !lines.value.length) return backTo()
    const entries = await typed.resume()
    isTyped.value = !!entries
    const earlier = entries ?? chosenConsignee()
    if (earlier) consignee.value = earlier
    else void memberAddressList()
    return loadStocks()
  })
  onShow(() =>
    chosenAddress.take((address) => {
      consignee.value = { ...consigneeAt(address), ...noPickUp, addressTag: '', postCode: '' }
      isTyped.value = true
    }),
  )

  /** With another street, it is no longer the address that the member system knows by its number. */
  function change(fields: Partial<Consignee>) {
    isTyped.value = true
    const hasNewAddress = 'adAreaLevel1' in fields || 'completeAddress' in fields
    consignee.value = {
      ...consignee.value,
      ...fields,
      ...(hasNewAddress && { id: 0, isDefault: false, addressTag: '', postCode: '' }),
    }
  }

  async function radioChange(line: DeliveryLine, from: DeliveryLine['deliveryTypeId']) {
    try {
      const refusal = await withLoading(t('LoadingText', '数据加载中，请稍候'), () => changeDelivery(line, from, t))
      if (refusal) toast(refusal)
    } catch (error) {
      showError(error)
    }
  }

  /** The shops to choose from, while they are offered. */
  const selectionOfPickUpShop = ref<CloudShop[]>()
  async function switchPickUpShop() {
    try {
      const shops = await withLoading(t('LoadingText', '数据加载中，请稍候'), pickUpShops)
      if (shops.length) selectionOfPickUpShop.value = shops
      else toast(t('NoOptionalStoresAvailable', '没有可选的自提店铺'))
    } catch (error) {
      showError(error)
    }
  }
  /** Only a shop that has all of the goods is accepted. Until then the other shops stay on offer. */
  async function selectPickUpShop({ shopId, stockId, shopName }: CloudShop) {
    try {
      if (!(await withLoading(t('LoadingText', '数据加载中，请稍候'), () => isCovered(stockId))))
        return toast(t('InsufficientInventorySelfPickupStores', '当前自提店铺库存不足'))
      change({ selfShop: shopId, selfStock: stockId, selfShopName: shopName })
      selectionOfPickUpShop.value = undefined
    } catch (error) {
      showError(error)
    }
  }

  async function confirmReturn() {
    isTried.value = true
    if (missing.value.length) return toast(t('PleaseCompleteFormInformationFirst', '请先完善表单信息'))
    const { delivery, selfStock } = consignee.value
    try {
      // Another customer may have been quicker.
      const fault = await withLoading(t('LoadingText', '数据加载中，请稍候'), () =>
        deliveryFault(t, delivery === 2 ? Number(selfStock) : 0),
      )
      if (fault) {
        toast(fault)
        return await loadStocks()
      }
      deliverTo(consignee.value)
      isTyped.value = false
      await stack.redirect(paymentPage)
    } catch (error) {
      showError(error)
    }
  }

  return {
    t,
    failed,
    consignee,
    lines,
    stocks,
    isTried,
    missing,
    loadStocks,
    change,
    radioChange,
    selectionOfPickUpShop,
    switchPickUpShop,
    selectPickUpShop,
    confirmReturn,
    mayChooseAddress: () => !!member(),
    due: computed(() =>
      add(subtract(due(), postage()), consignee.value.delivery === 1 ? Number(consignee.value.posTage) || 0 : 0),
    ),
    chooseAddress: () => stack.open('/pages/mobilePOS/selectAddress/selectAddress'),
  }
}
