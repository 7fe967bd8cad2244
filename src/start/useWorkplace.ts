import { computed, ref, shallowRef, watch } from 'vue'
import { events, toast, withLoading, wording } from '@/platform'
import { call, session } from '@/api'
import {
  type ContactDetail,
  currentShop,
  customersOf,
  forgetCurrentShop,
  kept,
  currentShopIndex,
  setCurrentShop,
  today,
  type Shop,
} from '@/store'

const remembered = { lastKnown: true, quiet: true, timeout: 15_000 } as const
/** The shops and warehouses for which a store user may work. */
export const loadShops = async (meanwhile?: (known: Shop[] | null) => void) =>
  (await call.get<Shop[] | null>('basicPort', 'ShopManagement/GetCurrentUserShop', undefined, {
    ...remembered,
    meanwhile,
  })) ?? []

const customerDetail = async (Id: number) => {
  const path = 'ContactCustomerManagement/GetContactDetail'
  const answer = await call.get<{ contact_MainTable: ContactDetail }>('basicPort', path, { Id }, remembered)
  return answer.contact_MainTable
}

/** For whom the user works: store users for a shop, customers' users for a customer, others for their organisation. */
export function useWorkplace() {
  const user = session.user.value
  const isStore = user?.platformType === 2
  const shopList = shallowRef<Shop[]>([])
  const shopAsked = ref(false)
  /** Another user may have signed in before an answer arrives. */
  const isSameUser = () => session.user.value?.userId === user?.userId
  /** The user's customers, which change with each binding while this page stays open. */
  const userContacts = computed(() => customersOf(session.user.value))
  const contact = shallowRef(kept.ContactDetail.get())
  /** The customer that was chosen; 0 for none. */
  const contactId = ref(contact.value?.id ?? 0)
  const customerAsked = ref(false)
  const isMissing = computed(() => (isStore && !currentShop.value) || (userContacts.value.length > 0 && !contact.value))
  watch(isMissing, (now) => now || events.emit('workplaceKnown'))
  /**
   * The day on which the back end last said for whom the user may work, since the launcher was opened. It may differ
   * tomorrow.
   */
  let knownOn = ''
  const isAsking = ref(false)

  const name = computed(() => {
    const shop = currentShop.value
    if (shop) return shop.type ? shop.stockName : shop.name
    // Most users have nothing to choose.
    if (isMissing.value && isAsking.value) return user?.ouName
    if (isStore) return wording.value('请选择店铺')
    return contact.value?.contactName ?? (userContacts.value.length ? wording.value('请选择客户') : user?.ouName)
  })
  const canChange = computed(
    () => (isMissing.value && !isAsking.value) || shopList.value.length > 1 || userContacts.value.length > 1,
  )

  /** A store user with one shop gets it. With several, the last one is kept, or the user is asked. */
  async function getShopInfo() {
    try {
      let storedShops: Shop[] | null | undefined
      const shops = await loadShops((known) => (storedShops = known))
      if (!isSameUser()) return
      shopList.value = shops
      // Without a network this is an earlier day's answer.
      if (shops !== storedShops) knownOn = today.value
    } catch (error) {
      return toast((error as Error).message, { position: 'bottom' })
    }
    kept.hasNoShop.set(!shopList.value.length || undefined)
    if (shopList.value.length === 1) return setCurrentShop(shopList.value[0], { picked: false })
    // Its warehouse may have changed meanwhile.
    const listedShop = shopList.value[currentShopIndex(shopList.value)]
    if (listedShop) return setCurrentShop(listedShop, { picked: currentShop.value?.type !== undefined })
    forgetCurrentShop()
    if (!shopList.value.length) return toast('没有可用的店铺，请联系管理员')
    shopAsked.value = true
  }

  function selectShop(place: number) {
    setCurrentShop(shopList.value[place], { picked: true })
    shopAsked.value = false
  }

  async function getCustomerDetail() {
    try {
      const found = await customerDetail(contactId.value)
      if (!isSameUser()) return true
      contact.value = { contactCode: found.contactCode, id: found.id, contactName: found.contactName }
      kept.ContactDetail.set(contact.value)
      // A store user may be moved to another shop, which only the list of shops shows.
      if (!isStore) knownOn = today.value
      return true
    } catch (error) {
      console.error('获取客户详情失败:', error)
      return false
    }
  }

  async function confirmCustomer() {
    if (!contactId.value) return toast('请选择客户')
    if (!(await withLoading('加载中', getCustomerDetail))) toast('客户信息获取失败')
    customerAsked.value = false
  }

  /**
   * The customers' details by id. The user's record may only contain the ids, so the names are loaded while the sheet
   * opens.
   */
  const detailsById = shallowRef<Record<number, ContactDetail>>({})
  function askCustomer() {
    customerAsked.value = true
    for (const { contactId: id, contactName } of userContacts.value) {
      if (contactName || detailsById.value[id]) continue
      customerDetail(id).then(
        (found) => (detailsById.value = { ...detailsById.value, [id]: found }),
        (error) => console.error('获取客户详情失败:', error),
      )
    }
  }

  let runningLoad: Promise<void> | undefined
  /** To be called whenever the launcher is shown. Repeats failed requests, and lets the user make a missing choice. */
  const load = () => (runningLoad ??= findWorkplace().finally(() => (runningLoad = undefined)))

  /** Waits for the user's shop or customer, which pages need. Returns false if the user is asked to choose one. */
  async function isReady() {
    if (isMissing.value && runningLoad) await withLoading('加载中', () => runningLoad!)
    return !shopAsked.value && !customerAsked.value
  }

  async function findWorkplace() {
    // Another first page may have asked meanwhile.
    contact.value = kept.ContactDetail.get()
    // The user may no longer be allowed to act for that customer.
    const allowedCustomers = session.user.value?.userContacts
    if (
      contact.value &&
      allowedCustomers &&
      !allowedCustomers.some(({ contactId: id }) => Number(id) === Number(contact.value?.id))
    ) {
      kept.ContactDetail.remove()
      contact.value = undefined
      contactId.value = 0
    }
    if (knownOn === today.value && !isMissing.value) return
    isAsking.value = true
    if (isStore) await getShopInfo()
    if (userContacts.value.length === 1) {
      contactId.value = userContacts.value[0].contactId
      if (!(await getCustomerDetail()) && !contact.value) toast('客户信息获取失败')
    } else if (userContacts.value.length && !contact.value) askCustomer()
    isAsking.value = false
  }

  function change() {
    if (shopList.value.length > 1) shopAsked.value = true
    else if (isStore && !currentShop.value) void load()
    else {
      contactId.value = contact.value?.id ?? 0
      askCustomer()
    }
  }

  return {
    name,
    canChange,
    shopPlace: computed(() => currentShopIndex(shopList.value)),
    contact,
    contactId,
    shopAsked,
    customerAsked,
    load,
    isReady,
    change,
    selectShop,
    confirmCustomer,
    shops: shopList,
    customers: computed(() =>
      userContacts.value.map((one) => {
        const { contactName, contactCode } = detailsById.value[one.contactId] ?? one
        return { id: one.contactId, name: contactName || String(one.contactId), note: contactCode }
      }),
    ),
  }
}

export type Workplace = ReturnType<typeof useWorkplace>
