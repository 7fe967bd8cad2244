import { computed, ref, shallowRef } from 'vue'
import { call, ServerError, settings, waitForSettings, showError, useTexts } from '@/api'
import { toast, withLoading } from '@/platform'
import { kept } from '@/store'

/** How long (ms) a response may take, since the user can do nothing else while the mask is shown. */
export const longest = 30_000

interface Tenant {
  loginDomainName: string
  gatewayDomainName: string
  ossPublicAddress: string
}

/** The group whose people sign in on this device. */
export function useGroup() {
  const t = useTexts()
  const groupCodeInfo = ref(kept.groupCodeInfo.get() ?? '')
  /**
   * The addresses of that group's services. The app itself only changes to them when a sign-in is complete: until then
   * somebody else's work may be open.
   */
  const environment = shallowRef(kept.apiUrl.get() ?? {})
  const currentGroupInfo = ref(kept.currentGroupInfo.get())
  /** The name of the group, or its code until the name is known. */
  const groupTitle = computed(() => {
    const { groupCode, groupName } = currentGroupInfo.value ?? {}
    return (groupCode === groupCodeInfo.value && groupName) || groupCodeInfo.value
  })
  const groupCodeAsked = ref(false)

  async function findTenant(which: 'chainGateway' | 'cloudGateway', groupCode: string, groupLoginDomainName: string) {
    await waitForSettings()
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
    environment.value = {
      loginIP: tenant.loginDomainName,
      baseIP: tenant.gatewayDomainName,
      pictrueIP: tenant.ossPublicAddress,
    }
    groupCodeInfo.value = groupCode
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

  return { environment, findTenant, groupCodeInfo, currentGroupInfo, groupTitle, groupCodeAsked, saveGroupCode }
}
