import { reactive, ref, watch } from 'vue'
import {
  aesEncrypt,
  askAdmission,
  call,
  reasonOf,
  requestToken,
  type ServerError,
  session,
  showError,
  useTexts,
  type Credentials,
  type Entry,
  type Grant,
} from '@/api'
import { events, pages, storage, toast, withLoading } from '@/platform'
import { kept } from '@/store'
import { fullAccount, groupOf, isAccount, isPhone, lookupKey, shownName } from './account'
import { longest, useGroup } from './useGroup'
import { useShopCheck, type Admitted } from './useShopCheck'

/** Loads the code that all first pages share. This only happens when somebody signs in. */
const firstPages = () => import('@/start')

interface SignInOptions {
  /** Whether the sign-in page was opened above the work of a session that has ended. */
  resume: boolean
  /** Returns to the work below this page. */
  close: () => unknown
  /** The page to open after the sign-in, if one was asked for. */
  nextPage: string
  /** Called before a token is requested. Returns false while the app must be updated first. */
  autoUpdate: () => Promise<boolean>
}

export function useSignIn({ resume: hasOpenWork, close, nextPage, autoUpdate }: SignInOptions) {
  const t = useTexts()
  /** 0 by account, 1 by text message. */
  const currentLoginType = ref(0)
  const requireParams = reactive({ username: shownName(kept.userCode.get()), password: '' })
  const phoneParams = reactive({ phoneNumber: '', verCode: '' })
  const { environment, findTenant, ...group } = useGroup()
  const { groupCodeInfo, groupCodeAsked } = group
  const { hold, ...shopCheck } = useShopCheck(step, goToHome)
  const isPolicy = ref(kept.isPolicy.get() ?? false)
  const ssh = ref(kept.ssh.get() ?? false)
  const showAutoLoginMask = ref(false)
  const policyAsked = ref(false)
  /**
   * How long (ms) a remembered user waits for each response before the app continues with the data on the device. If
   * there is open work below, the limit is longer, because without a new token that work would only lead to this page
   * again.
   */
  const patience = hasOpenWork ? longest : 8000
  /**
   * Whether this page may close when the session gets its next token first, even hours later. A user who is typing
   * wants to sign in.
   */
  const mayGoBack = () => showAutoLoginMask.value || !(requireParams.password || phoneParams.verCode)
  events.on('TOKEN_UPDATED', ({ refresh }) => refresh && hasOpenWork && mayGoBack() && close())

  /** Loads the user record, does the shop's own check if there is one, and then opens the app. */
  async function enter(entry: Entry, timeout = longest) {
    const { record, shopCheck: check } = await askAdmission({ signIn: entry, timeout })
    if (check) hold(check, { entry, record })
    else await goToHome({ entry, record })
  }

  async function goToHome({ entry, record }: Admitted) {
    // The user may have gone back to the open work and signed out there in the meantime.
    if (hasOpenWork && !session.signedIn.value) return
    // Somebody else's unsaved work may lie below.
    if (hasOpenWork && !session.isUser(record) && !(await pages.root.mayClear())) return shopCheck.cancelShopCheck()
    // Reads the stored values again. Those of the last user can only be removed if they are known, and another window
    // may have received money for its sale.
    await storage.readAgain()
    const isSameUser = session.begin(entry, record, ssh.value)
    if (hasOpenWork && isSameUser) return void (await close())
    kept.loginFlag.set(true)
    await pages.root.relaunch(await (await firstPages()).findFirstPage())
    if (nextPage) await pages.root.open(nextPage)
  }

  async function signIn(account: Omit<Entry, 'grant'>, ask: () => Promise<Grant | undefined>, timeout?: number) {
    if (!(await autoUpdate())) return
    const grant = await ask()
    if (grant) await enter({ ...account, grant }, timeout)
  }

  const signInWith = (credentials: Credentials) =>
    signIn({ username: credentials.username, groupCode: groupCodeInfo.value, environment: environment.value }, () =>
      requestToken(credentials, environment.value),
    )

  /** Why the form wasn't accepted. Shown below the fields until the user types, or changes to the other form. */
  const fault = ref('')
  watch(currentLoginType, () => (fault.value = ''))
  function refuse(text: string) {
    fault.value = text
    toast(text)
  }

  let isBusy = false
  /** Runs a step of the sign-in behind the mask. An error is shown, and the page stays as it is. */
  async function step(work: () => Promise<void>) {
    if (isBusy) return
    isBusy = true
    fault.value = ''
    await withLoading(t('login.retailloading', '加载中'), work).catch((error: Error) => {
      const failureText = t('login.retailLogin012', '获取用户信息失败！')
      fault.value = (error.name === 'Error' && reasonOf(error)) || failureText
      showError(error, failureText)
    })
    isBusy = false
  }

  /** Submits the form whose tab is open. */
  async function submit() {
    if (!isPolicy.value) return void (policyAsked.value = true)
    await (currentLoginType.value === 0 ? formSubmit() : phoneSubmit())
  }

  async function formSubmit() {
    const username = (requireParams.username = requireParams.username.trim())
    if (!username) return refuse(t('login.retailLogin016', '请输入手机号/授权账号'))
    if (!requireParams.password.trim()) return refuse(t('login.retailPleasePassword', '请输入密码'))
    // If the typed name contains a group, the user signs in to that group, whatever group was used on this device
    // before.
    const groupCode = groupOf(username) || groupCodeInfo.value
    const account = fullAccount(username, groupCode)
    if (!groupCode || !isAccount(account)) return refuse(t('login.retailLogin011', '请输入正确的账号'))
    await step(async () => {
      await findTenant('chainGateway', groupCode, lookupKey(groupCode))
      const password = await aesEncrypt(requireParams.password)
      await signInWith({ username: account, password })
      requireParams.password = ''
    })
  }

  async function phoneSubmit() {
    const { phoneNumber, verCode } = phoneParams
    if (!phoneNumber) return refuse(t('login.retailLogin024', '请输入手机号'))
    if (!isPhone(phoneNumber)) return refuse(t('login.retailLogin026', '请输入正确的手机号'))
    if (!verCode) return refuse(t('login.retailLogin021', '请输入验证码'))
    if (!groupCodeInfo.value) return void (groupCodeAsked.value = true)
    const username = `${phoneNumber}@${groupCodeInfo.value}`
    await step(() => signInWith({ username, password: verCode, type: 3 }))
  }

  async function getPhoneVerCode() {
    if (!groupCodeInfo.value) return void (groupCodeAsked.value = true)
    if (!isPhone(phoneParams.phoneNumber)) return toast(t('login.retailLogin026', '请输入正确的手机号'))
    const query = { phoneNum: phoneParams.phoneNumber, domain: groupCodeInfo.value }
    await call.get('basicPort', 'User/LoginSendValidate', query, { signIn: { environment: environment.value } })
    toast(t('login.retailLogin027', '验证码已发送'))
    return true
  }

  function acceptPolicy() {
    isPolicy.value = true
    kept.isPolicy.set(true)
    policyAsked.value = false
  }

  /** Signs a remembered user in without typing; without a network the app continues with what the device knows. */
  async function signInAgain() {
    const account = kept.userTokenInfo.get()
    const isRemembered = session.isRemembered()
    if (ssh.value && !isRemembered) {
      ssh.value = false
      kept.ssh.set(false)
      kept.sshInfo.remove()
    }
    if (kept.USER_LOGOUT.get() || !account || !kept.Token_FRESH_FLAG.get() || !(isRemembered || hasOpenWork)) return
    showAutoLoginMask.value = true
    try {
      const who = { ...account, groupCode: kept.groupCodeInfo.get(), environment: kept.apiUrl.get() ?? {} }
      await signIn(who, () => session.renew(patience), patience)
    } catch (error) {
      const noAnswer = (error as ServerError).outcome !== 'refused'
      if (!noAnswer || !session.user.value || (hasOpenWork && !session.offline.value)) return showError(error)
      if (hasOpenWork) return void (await close())
      await storage.ready()
      session.resume()
      await pages.root.relaunch((await firstPages()).firstPage())
    } finally {
      showAutoLoginMask.value = false
    }
  }

  return {
    t,
    currentLoginType,
    requireParams,
    phoneParams,
    ...group,
    isPolicy,
    ssh,
    showAutoLoginMask,
    ...shopCheck,
    policyAsked,
    fault,
    submit,
    getPhoneVerCode,
    acceptPolicy,
    signInAgain,
  }
}
