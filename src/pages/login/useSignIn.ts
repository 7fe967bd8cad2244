import { computed, reactive, ref } from 'vue'
import {
  aesEncrypt,
  askAdmission,
  call,
  requestToken,
  ServerError,
  session,
  settings,
  settingsKnown,
  showError,
  useTexts,
  type Credentials,
  type Entry,
  type Grant,
  type ShopCheck,
} from '@/api'
import { events, pages, storage, toast, withLoading } from '@/platform'
import { kept, type UserInfo } from '@/store'
import { fullAccount, groupOf, isAccount, isPhone, lookupKey, shownName } from './account'

/** What they share is loaded once somebody comes in. */
const firstPages = () => import('@/start')
/** How long, in ms, an answer may take: the mask lets nobody do anything else. */
const longest = 30_000

interface Tenant {
  loginDomainName: string
  gatewayDomainName: string
  ossPublicAddress: string
}

interface SignInOptions {
  /** Above the work of a session that has ended. */
  resume: boolean
  /** Goes back to that work. */
  close: () => unknown
  /** A page that was asked for. */
  next: string
  /** Asked before a token is: false while the app must be updated first. */
  autoUpdate: () => Promise<boolean>
}

export function useSignIn({ resume, close, next, autoUpdate }: SignInOptions) {
  const t = useTexts()
  /** 0 by account, 1 by text message. */
  const currentLoginType = ref(0)
  const requireParams = reactive({ username: shownName(kept.userCode.get()), password: '' })
  const phoneParams = reactive({ phoneNumber: '', verCode: '' })
  const groupCodeInfo = ref(kept.groupCodeInfo.get() ?? '')
  /** Where that group is. The app itself goes there when a sign-in is complete: until then somebody else's work may be open. */
  let environment = kept.apiUrl.get() ?? {}
  const currentGroupInfo = ref(kept.currentGroupInfo.get())
  /** The group as its people call it, once somebody has said how. */
  const groupTitle = computed(() => {
    const { groupCode, groupName } = currentGroupInfo.value ?? {}
    return (groupCode === groupCodeInfo.value && groupName) || groupCodeInfo.value
  })
  const isPolicy = ref(kept.isPolicy.get() ?? false)
  const ssh = ref(kept.ssh.get() ?? false)
  const showAutoLoginMask = ref(false)
  /** Set while the shop wants a phone code before it lets the user in. */
  const allowLogin = ref<ShopCheck>()
  const allowVerCode = ref('')
  const groupCodeAsked = ref(false)
  const policyAsked = ref(false)
  let signingIn: { entry: Entry; record: UserInfo } | undefined
  /**
   * How long, in ms, a remembered user waits for each answer before he goes on with what the device knows. Above open
   * work he waits as long as it takes: without a new token that work would lead back here at once.
   */
  const patience = resume ? longest : 8000
  // The session may get its next token first.
  events.on('TOKEN_UPDATED', ({ refresh }) => refresh && resume && showAutoLoginMask.value && close())

  async function findTenant(which: 'chainGateway' | 'cloudGateway', groupCode: string, groupLoginDomainName: string) {
    await settingsKnown()
    const gateway = settings[which] || settings.chainGateway
    if (!gateway) throw new ServerError('还没有配置网关地址，请联系管理员')
    const path = '/prod/tpf/api/services/app/GloTenantEnvironment/GetEnvironmentConfigurationByLoginDomainName'
    const tenant = (
      await call.get<Tenant[] | null>(
        gateway as `http${string}`,
        path,
        { groupLoginDomainName },
        { signIn: {}, timeout: longest },
      )
    )?.[0]
    if (!tenant) throw new ServerError(t('login.retailLogin011', '请输入正确的账号'))
    environment = {
      loginIP: tenant.loginDomainName,
      baseIP: tenant.gatewayDomainName,
      pictrueIP: tenant.ossPublicAddress,
    }
    groupCodeInfo.value = groupCode
  }

  /** The user record, the shop's own check, and then the app. */
  async function enter(entry: Entry, timeout = longest) {
    const { record, shopCheck } = await askAdmission({ signIn: entry, timeout })
    signingIn = { entry, record }
    if (shopCheck) return void (allowLogin.value = shopCheck)
    await goToHome()
  }

  async function goToHome() {
    const { entry, record } = signingIn!
    // He may have gone back to his work and signed out there in the meantime.
    if (resume && !session.signedIn.value) return
    // Somebody else's unsaved work may lie below.
    if (resume && !session.isUser(record) && !(await pages.root.mayClear())) return cancelShopCheck()
    // What the last user left must be there to end.
    await storage.ready()
    const same = session.begin(entry, record, ssh.value)
    if (resume && same) return void (await close())
    kept.loginFlag.set(true)
    await pages.root.relaunch(await (await firstPages()).findFirstPage())
    if (next) await pages.root.open(next)
  }

  async function signIn(who: Omit<Entry, 'grant'>, ask: () => Promise<Grant | undefined>, timeout?: number) {
    if (!(await autoUpdate())) return
    const grant = await ask()
    if (grant) await enter({ ...who, grant }, timeout)
  }

  const signInWith = (credentials: Credentials) =>
    signIn({ username: credentials.username, groupCode: groupCodeInfo.value, environment }, () =>
      requestToken(credentials, environment),
    )

  let busy = false
  /** Runs a step of the sign-in under the mask, which keys pass; what goes wrong is told, and the page stays as it is. */
  async function step(work: () => Promise<void>) {
    if (busy) return
    busy = true
    await withLoading(t('login.retailloading', '加载中'), work).catch((error) =>
      showError(error, t('login.retailLogin012', '获取用户信息失败！')),
    )
    busy = false
  }

  /** Submits the form whose tab is open. */
  async function submit() {
    if (!isPolicy.value) return void (policyAsked.value = true)
    await (currentLoginType.value === 0 ? formSubmit() : phoneSubmit())
  }

  async function formSubmit() {
    const username = (requireParams.username = requireParams.username.trim())
    if (!username) return toast(t('login.retailLogin016', '请输入手机号/授权账号'))
    if (!requireParams.password.trim()) return toast(t('login.retailPleasePassword', '请输入密码'))
    // A name that names its group signs in there, whatever group was used on this device before.
    const groupCode = groupOf(username) || groupCodeInfo.value
    const account = fullAccount(username, groupCode)
    if (!groupCode || !isAccount(account)) return toast(t('login.retailLogin011', '请输入正确的账号'))
    await step(async () => {
      await findTenant('chainGateway', groupCode, lookupKey(groupCode))
      const password = await aesEncrypt(requireParams.password)
      await signInWith({ username: account, password })
      requireParams.password = ''
    })
  }

  async function phoneSubmit() {
    const { phoneNumber, verCode } = phoneParams
    if (!phoneNumber) return toast(t('login.retailLogin024', '请输入手机号'))
    if (!isPhone(phoneNumber)) return toast(t('login.retailLogin026', '请输入正确的手机号'))
    if (!verCode) return toast(t('login.retailLogin021', '请输入验证码'))
    if (!groupCodeInfo.value) return void (groupCodeAsked.value = true)
    const username = `${phoneNumber}@${groupCodeInfo.value}`
    await step(() => signInWith({ username, password: verCode, type: 3 }))
  }

  async function getPhoneVerCode() {
    if (!groupCodeInfo.value) return void (groupCodeAsked.value = true)
    if (!isPhone(phoneParams.phoneNumber)) return toast(t('login.retailLogin026', '请输入正确的手机号'))
    const query = { phoneNum: phoneParams.phoneNumber, domain: groupCodeInfo.value }
    await call.get('basicPort', 'User/LoginSendValidate', query, { signIn: { environment } })
    toast(t('login.retailLogin027', '验证码已发送'))
    return true
  }

  async function getVerCode() {
    await call.get(
      'basicPort',
      'ShopLoginConfig/SendValidate',
      { phoneNum: allowLogin.value!.mobile },
      { signIn: signingIn!.entry },
    )
    toast(t('login.retailLogin0030', '验证码发送成功'))
    return true
  }

  async function validateVerCode() {
    if (!allowVerCode.value) return toast(t('login.retailLogin021', '请填写验证码'))
    await step(async () => {
      const query = new URLSearchParams({ phoneNum: allowLogin.value!.mobile, code: allowVerCode.value })
      await call.post('basicPort', `ShopLoginConfig/ValidateCodeByKey?${query}`, undefined, {
        signIn: signingIn!.entry,
        timeout: longest,
      })
      await goToHome()
    })
  }

  function cancelShopCheck() {
    allowLogin.value = undefined
    allowVerCode.value = ''
    signingIn = undefined
  }

  async function saveGroupCode(code: string, groupName: string) {
    if (!code.trim()) return toast(t('login.retailLogin0044', '请输入集团编码'))
    groupCodeAsked.value = false
    const groupCode = code.trim()
    try {
      const lookupName = groupCode.replace('.com', '').replace('.COM', '')
      await withLoading(t('login.retailloading', '加载中'), () => findTenant('cloudGateway', groupCode, lookupName))
      currentGroupInfo.value = { groupCode, groupName: groupName.trim() }
      kept.currentGroupInfo.set(currentGroupInfo.value)
    } catch (error) {
      groupCodeInfo.value = ''
      showError(error, '获取集团环境配置失败！')
    }
  }

  function acceptPolicy() {
    isPolicy.value = true
    kept.isPolicy.set(true)
    policyAsked.value = false
  }

  const renew = () =>
    session.renew(patience).catch((error: ServerError) => {
      // A refused refresh token is of no further use.
      if (error.outcome === 'refused') kept.Token_FRESH_FLAG.remove()
      throw error
    })

  /** A remembered user comes in without typing; without a network he goes on with what the device knows. */
  async function signInAgain() {
    const account = kept.userTokenInfo.get()
    const remembered = session.isRemembered()
    if (ssh.value && !remembered) {
      ssh.value = false
      kept.ssh.set(false)
      kept.sshInfo.remove()
    }
    if (kept.USER_LOGOUT.get() || !account || !kept.Token_FRESH_FLAG.get() || !(remembered || resume)) return
    showAutoLoginMask.value = true
    try {
      const who = { ...account, groupCode: kept.groupCodeInfo.get(), environment: kept.apiUrl.get() ?? {} }
      await signIn(who, renew, patience)
    } catch (error) {
      const noAnswer = (error as ServerError).outcome === 'unknown'
      if (!noAnswer || !session.user.value || (resume && !session.offline.value)) return showError(error)
      if (resume) return void (await close())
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
    groupCodeInfo,
    currentGroupInfo,
    groupTitle,
    isPolicy,
    ssh,
    showAutoLoginMask,
    allowLogin,
    allowVerCode,
    groupCodeAsked,
    policyAsked,
    submit,
    getPhoneVerCode,
    getVerCode,
    validateVerCode,
    cancelShopCheck,
    saveGroupCode,
    acceptPolicy,
    signInAgain,
  }
}
