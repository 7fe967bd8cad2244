import { reactive } from 'vue'
import { rowWith, showError, useTexts } from '@/api'
import { isSame, mayBeDone, orNothing, useTyped } from '@/changes'
import { patch } from '@/common'
import { tellFailure } from '@/components'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { accountsOf, gateway, isPhone, learnCustomers, userId, type Account, type Address } from './accounts'
import { wholesaleAccountData, customerDetailData } from './kept'
import { useCustomerCode } from './useCustomerCode'
import { blank, changeOf, enteredFrom, labels, verifications } from './verifications'

/** One wholesale customer of the user: what may be changed, each with a code from the customer's phone. */
export function useCustomer() {
  const page = usePage()
  const t = useTexts('HomePageAPP')
  const tappedAccount = () => wholesaleAccountData.get()
  const state = reactive({
    /** null when the user no longer acts for this customer. */
    account: undefined as Account | null | undefined,
    failed: undefined as unknown,
    rights: {} as Partial<Record<string, boolean>>,
    /** The change under way: first the code is asked for, then what is to be changed. */
    kind: 0,
    step: undefined as 'code' | 'form' | undefined,
    address: undefined as Address | undefined,
    entered: blank(),
  })
  const codeRequest = () => ({
    phone: state.account!.phone,
    verifyInterface: verifications[state.kind].verifyInterface,
    customerIds: [state.account!.customerId],
  })
  const code = useCustomerCode(codeRequest)
  const newPhone = useCustomerCode(() => ({
    ...codeRequest(),
    phone: state.entered.phone,
    verifyInterface: 'NEW_PHONE',
  }))

  async function load() {
    state.failed = undefined
    try {
      const ask = () =>
        Promise.all([
          accountsOf(tappedAccount()?.contactCodeOrName),
          orNothing(gateway.rights('appPersonal')).then((found) => found ?? {}),
        ])
      const [accounts, rights] = await (state.account ? withLoading('', ask) : ask())
      patch(state, { account: rowWith(accounts, 'customerId', tappedAccount()?.id) ?? null, rights })
      const left = state.step ? undefined : await typed.resume()
      if (left) patch(state, left, { step: 'code' })
    } catch (error) {
      if (state.account) return showError(error)
      state.failed = error
      tellFailure(error)
    }
  }
  page.onShow(load)

  /** Keeps the entries for a reload, after which another code is asked for. */
  const typed = useTyped({
    about: () => String(state.account?.customerId ?? ''),
    held() {
      const { kind, address, entered } = state
      const isFilledIn = !!state.step && !isSame(entered, enteredFrom(kind, address))
      return isFilledIn ? { kind, address, entered } : undefined
    },
  })

  function clear() {
    patch(state, { step: undefined, address: undefined, entered: blank() })
    code.clear()
    newPhone.clear()
  }

  /** Sends the change with the code that was right. */
  async function post() {
    const verification = verifications[state.kind]
    const { phone, contactNumber } = state.entered
    const empty = verification.asks.find((field) => !state.entered[field].trim())
    if (empty) return toast(t('pleaseEnter', '请输入{0}', t(...labels[empty])))
    if ([phone, contactNumber].some((number) => number && !isPhone(number)))
      return toast(t('enterValidPhone', '请输入正确的电话号码'))
    if (state.kind === 1 && !(await newPhone.check())) return
    const body = changeOf(state.account!, verification, code.code, state.entered, state.address)
    try {
      const { message } = await withLoading('', () =>
        gateway.post(verification.path, { ...body, ...(state.kind === 1 && { newPhoneCode: newPhone.code }) }),
      )
      toast(message || t('done', '操作成功'))
      code.stop()
      clear()
      await load()
    } catch (error) {
      showError(error)
      // After a failure another code is needed.
      if (state.kind === 5 || mayBeDone(error)) clear()
      if (!mayBeDone(error)) return
      await load()
      await dialogs.alert(
        t('changeMayBeDone', '没有收到结果，修改可能已经完成。现在显示的是最新资料，请核对后再操作。'),
      )
    }
  }

  return Object.assign(state, {
    t,
    async close() {
      if (await typed.mayReplace()) clear()
    },
    load,
    code,
    newPhone,
    clear,
    post,

    sendMessageOpen(kind: number, address?: Address) {
      clear()
      patch(state, { kind, address, step: 'code', entered: enteredFrom(kind, address) })
    },
    async sendMessageConfire() {
      if (!(await code.check())) return
      if (state.kind === 5) await post()
      else state.step = 'form'
    },

    async changeDefaultCustomer(isDefault: boolean) {
      const account = state.account!
      // The first customer stays the one to fall back on.
      if (!isDefault && account.contactCode === tappedAccount()?.index)
        return toast(t('isSystemsDefault', '该客户目前为系统默认客户,此项操作暂不支持!'))
      try {
        const { message } = await withLoading('', () =>
          gateway.get('/user/contacts/list/update/user/default/contacts', {
            customerId: account.customerId,
            default: isDefault,
            userId: userId(),
          }),
        )
        if (message) toast(message)
        await load()
      } catch (error) {
        showError(error)
      }
    },

    async unbind() {
      if (
        !(await dialogs.destroy(
          t('sureUnbind', '解除后，您将不能再代表该客户操作。确定解除绑定吗？'),
          t('removeLink', '解除绑定'),
        ))
      )
        return
      try {
        const { message } = await withLoading('', async () => {
          const answer = await gateway.delete('/binding/del/myself/userContacts', {
            customerId: tappedAccount()?.id,
            userId: userId(),
          })
          await learnCustomers()
          return answer
        })
        if (message) toast(message)
        await page.stack.back()
      } catch (error) {
        showError(error)
      }
    },

    goBindingRelationship() {
      customerDetailData.set(state.account!)
      return page.stack.open('/pages/Buyer/wholesaleAccount/BindingRelationship')
    },
  })
}
