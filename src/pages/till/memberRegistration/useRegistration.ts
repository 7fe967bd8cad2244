import { reactive, ref } from 'vue'
import { call, ServerError, showError } from '@/api'
import { mayBeDone, useTyped } from '@/changes'
import { useLoaded, type CascadeOption } from '@/components'
import { GetRegisterConfig, RegistrationMember, type Member } from '@/members'
import { dialogs, stored, usePage, withLoading } from '@/platform'
import { useOpenTill, useTillTexts } from '@/pos/counter'
import { returnAssociateCardMember, saleName, searchMemberInfo } from '@/pos/members'
import { offerAgain } from '@/pos/promotions'
import { salesman } from '@/pos/sale'
import { otherMemberDetail, serviceSalesman } from '@/tillServices'
import { areaKey, asItems, faultOf, getConfig, type FormItem, type RegisterConfig } from './formItems'

interface Area {
  id: number
  areaName: string
  childItems?: Area[] | null
}
const setName = (tree: Area[]): CascadeOption[] =>
  tree.map(({ id, areaName, childItems }) => ({
    value: id,
    text: areaName,
    ...(childItems?.length && { children: setName(childItems) }),
  }))

/** The phone number that was looked up before this page opened. It survives a reload. */
const searchedMobile = stored<string>('registeredMobile', { in: 'session', until: 'signOut' })

/** Makes a customer a member, who then is served at once. */
export function useRegistration() {
  const { stack, handed, query } = usePage()
  if (handed) searchedMobile.set((handed as { mobile: string }).mobile)
  const t = useTillTexts()
  const items = ref<FormItem[]>([])
  /** The member's own number; a form may ask for further ones. */
  const phoneField = () => items.value.find(({ tag }) => tag === 'mobile')
  const areas = ref<CascadeOption[]>([])
  const values = reactive<Record<string, unknown>>({})
  const faults = reactive<Record<string, string | undefined>>({})
  /** The customer belongs to another service, and not to the sale. */
  const isOther = query.text('type') === '1'
  /** A member already, even if the sale doesn't have the member yet. */
  let registered: { phone: unknown; member: Member } | undefined
  const isTyped = ref(false)
  const typed = useTyped({
    about: () => searchedMobile.get() || saleName(),
    held: () => (isTyped.value ? { ...values } : undefined),
    t,
  })

  /** Loads the areas again when their field is opened and they are missing. */
  async function loadAreas() {
    if (areas.value.length) return
    const tree = call.get<Area[] | null>('basicPort', 'AdAreaManagement/GetTreeByAreaId', undefined, { quiet: true })
    areas.value = setName((await tree) ?? [])
  }

  const {
    result: isReady,
    failure,
    load,
  } = useLoaded(async () => {
    items.value = getConfig((await GetRegisterConfig()) as RegisterConfig | null)
    if (!items.value.length) throw new ServerError(t('registrationNotReady', '注册表单没有加载完成'))
    for (const { keyName, value } of items.value) values[keyName] = value ?? ''
    const [mobile, phone] = [searchedMobile.get(), phoneField()]
    if (mobile && phone) values[phone.keyName] = mobile
    if (items.value.some(({ keyName }) => keyName === areaKey)) void loadAreas().catch(() => {})
    const entries = await typed.resume()
    isTyped.value = !!entries
    Object.assign(values, entries)
    return true
  }, useOpenTill)

  function change(item: FormItem, value: unknown) {
    values[item.keyName] = value
    isTyped.value = true
    if (faults[item.keyName] || item.tag === 'date') faults[item.keyName] = faultOf(item, value)
  }

  /** Checks a field when the user leaves it. */
  const check = (item: FormItem) => void (faults[item.keyName] = faultOf(item, values[item.keyName]))

  /** Increased to render the fields again, because each field keeps its own state. */
  const round = ref(0)
  async function reset() {
    const clears = t('clearRegistration', '清空已填写的内容？')
    if (isTyped.value && !(await dialogs.destroy(clears, t('clear', '清空')))) return
    for (const { keyName } of items.value) Object.assign(values, { [keyName]: '' })
    for (const key of Object.keys(faults)) faults[key] = undefined
    isTyped.value = false
    round.value++
  }

  async function register() {
    const { items: basic, defItems } = asItems(values)
    const seller = isOther ? serviceSalesman.value : salesman()
    try {
      const member = await RegistrationMember(basic, defItems, seller?.employeeCode ?? '')
      if (member) return member
      throw new ServerError(t('registrationUnknown', '没有收到注册结果，请按手机号查找会员'), undefined, 'unknown')
    } catch (error) {
      // Without an answer the customer may be a member all the same.
      const phone = phoneField()
      const known =
        mayBeDone(error) && phone ? await searchMemberInfo(String(values[phone.keyName])).catch(() => null) : null
      if (known) return known
      throw error
    }
  }

  async function sendRegistrationMember() {
    items.value.forEach(check)
    if (Object.values(faults).some(Boolean)) return
    try {
      await withLoading(t('registering', '会员注册中，请稍后'), async () => {
        // A customer without a number is another one after a reset.
        const phone = values[phoneField()?.keyName ?? ''] || round.value
        if (!registered || registered.phone !== phone) registered = { phone, member: await register() }
        if (isOther) otherMemberDetail.value = registered.member
        else {
          await returnAssociateCardMember(registered.member)
          await offerAgain(t)
        }
      })
      isTyped.value = false
      await stack.back()
    } catch (error) {
      showError(error)
    }
  }

  return {
    isReady,
    failure,
    items,
    areas,
    loadAreas,
    values,
    faults,
    round,
    load,
    change,
    check,
    reset,
    sendRegistrationMember,
  }
}
