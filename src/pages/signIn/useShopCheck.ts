import { ref } from 'vue'
import { call, useTexts, type Entry, type ShopCheck } from '@/api'
import { toast } from '@/platform'
import type { UserInfo } from '@/store'
import { longest } from './useGroup'

/** A user who has a token, but isn't in the app yet. */
export interface Admitted {
  entry: Entry
  record: UserInfo
}

/** Holds the sign-in until the user has typed the code that the shop's phone receives. */
export function useShopCheck(
  step: (work: () => Promise<void>) => Promise<void>,
  letIn: (who: Admitted) => Promise<void>,
) {
  const t = useTexts()
  /** Set while the shop wants a code. */
  const allowLogin = ref<ShopCheck>()
  const allowVerCode = ref('')
  let heldUser: Admitted | undefined

  function hold(check: ShopCheck, who: Admitted) {
    heldUser = who
    allowLogin.value = check
  }

  async function getVerCode() {
    await call.get(
      'basicPort',
      'ShopLoginConfig/SendValidate',
      { phoneNum: allowLogin.value!.mobile },
      { signIn: heldUser!.entry },
    )
    toast(t('login.retailLogin0030', '验证码发送成功'))
    return true
  }

  async function validateVerCode() {
    if (!allowVerCode.value) return toast(t('login.retailLogin021', '请填写验证码'))
    await step(async () => {
      const query = new URLSearchParams({ phoneNum: allowLogin.value!.mobile, code: allowVerCode.value })
      await call.post('basicPort', `ShopLoginConfig/ValidateCodeByKey?${query}`, undefined, {
        signIn: heldUser!.entry,
        timeout: longest,
      })
      // The user may have cancelled meanwhile.
      if (heldUser) await letIn(heldUser)
    })
  }

  function cancelShopCheck() {
    allowLogin.value = undefined
    allowVerCode.value = ''
    heldUser = undefined
  }

  return { allowLogin, allowVerCode, hold, getVerCode, validateVerCode, cancelShopCheck }
}
