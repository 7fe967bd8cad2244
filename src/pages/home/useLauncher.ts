import { computed, ref, shallowRef } from 'vue'
import { tellFailure } from '@/components'
import { hasPage, toast, usePage } from '@/platform'
import { call, rowsFrom, showError, useTexts } from '@/api'
import { functionsOf, loadModuleTree, type ModuleNode } from '@/components/moduleTree'
import { canOpenEntry, openEntry, pageOfEntry } from '@/components/openEntry'
import { noteActivities } from '@/writeOff'
import * as remembered from './kept'
import { allowedSubApps, moduleGroups, reordered, systemsOfRow, type SystemConfig } from './menu'
import { fallbackFunctions, functionArray, type SubApp } from './subApps'
import type { CommonFunction } from './keys'

const offlineOptions = { lastKnown: true, quiet: true, timeout: 15_000 } as const

/**
 * The functions that the user may open, in the chosen order. Entries without a page are left out. `isReady` waits until
 * the user's shop is known: a page that opens earlier would ask the user to choose one.
 */
export function useLauncher(isReady: () => Promise<boolean>) {
  const { stack } = usePage()
  const t = useTexts('HomePageAPP')
  const isLoading = ref(true)
  const failed = shallowRef<unknown>()
  const tree = shallowRef<ModuleNode[]>([])
  const limitApply = shallowRef<SystemConfig[]>([])
  const commonlyFuncList = shallowRef(remembered.commonlyFuncList.get() ?? [])
  /**
   * On a device's first sign-in the favourites aren't known yet: space is kept for them, so that no tile moves away
   * under a finger.
   */
  const awaitsCommon = ref(!remembered.commonlyFuncList.get())
  const selectSysId = ref<number>()

  const subApps = computed(() => allowedSubApps(tree.value).filter((app) => hasPage(app.goToUrl)))
  /** A favourite with its name and page: the service may tell nothing but its code, and the menu knows the rest. */
  function completeEntry(entry: CommonFunction): CommonFunction & { pluginName: string } {
    const { pluginCode } = entry
    const inMenu = tree.value.flatMap(functionsOf).find(({ moduleCode }) => moduleCode === pluginCode)
    const suggested = fallbackFunctions.find((one) => one.pluginCode === pluginCode)
    const pluginName = entry.pluginName || inMenu?.moduleName || suggested?.pluginName || ''
    return { ...(entry.finerptUrl ? entry : inMenu), pluginCode, pluginName }
  }
  /** A favourite without a name no longer belongs to the user. Until the menu is loaded it keeps its place. */
  const isNamed = (entry: { pluginName: string }) => entry.pluginName || !tree.value.length
  const commonFunctions = computed(() =>
    commonlyFuncList.value
      .map(completeEntry)
      .filter((entry) => isNamed(entry) && canOpenEntry(entry, entry.pluginCode)),
  )

  function systemName(systemId: number) {
    const app = functionArray.find((one) => one.systemId === systemId)
    if (app) return t(app.LanguageKey ?? app.systemCode, app.applyName)
    const system = tree.value.find((node) => node.systemId === systemId)
    return system ? t(system.moduleCode, system.moduleName) : ''
  }
  const openGroups = (systemId: number) =>
    moduleGroups(tree.value, systemId, t)
      .map((group) => ({
        ...group,
        functions: group.functions.filter((module) => canOpenEntry(module, module.moduleCode)),
      }))
      .filter((group) => group.functions.length)
  const systems = computed(() =>
    limitApply.value
      .map(({ systemId }) => ({ systemId, name: systemName(systemId), groups: openGroups(systemId) }))
      .filter((system) => system.groups.length),
  )
  const selected = computed(
    () => systems.value.find((system) => system.systemId === selectSysId.value) ?? systems.value[0],
  )

  function getSystem(nodes: ModuleNode[]) {
    tree.value = nodes
    const allowed = allowedSubApps(tree.value)
    remembered.limitApply.set(allowed)
    remembered.menuTreeList.set(allowed)
    noteActivities(nodes)
  }

  function geTabList(config: SystemConfig[] | null) {
    limitApply.value = systemsOfRow(config ?? [])
    // The user may have chosen another one while the answer was on its way.
    selectSysId.value ??= limitApply.value[0]?.systemId
  }

  /** The app's own suggestions, as far as the user may open them. */
  async function checkBrows() {
    const ids = fallbackFunctions.map((entry) => entry.id)
    const allowed = rowsFrom<number>(await call.post('basicPort', 'ModuleManagement/QueryBrowse', ids, offlineOptions))
    return fallbackFunctions.filter((entry) => allowed.includes(entry.id))
  }

  async function getCommonlyFunc() {
    try {
      const path = 'HomeManagement/GetCommonFunctions'
      const answer = await call.get<{ basHomePluginDtos?: CommonFunction[] }>(
        'basicPort',
        path,
        { isApp: true },
        offlineOptions,
      )
      commonlyFuncList.value = answer?.basHomePluginDtos?.length ? answer.basHomePluginDtos : await checkBrows()
      remembered.commonlyFuncList.set(commonlyFuncList.value)
    } catch (error) {
      console.error('common functions', error)
    } finally {
      awaitsCommon.value = false
    }
  }

  async function load() {
    isLoading.value = true
    failed.value = undefined
    try {
      const path = 'SysSystemManagement/GetAppUserConfig'
      const order = call.get<SystemConfig[] | null>('basicPort', path, undefined, {
        ...offlineOptions,
        meanwhile: geTabList,
      })
      order.catch(() => {})
      getSystem(await loadModuleTree((known) => (tree.value = known), { ofLauncher: true }))
      geTabList(await order)
      remembered.limitApply.set(limitApply.value)
      if (!limitApply.value.length) toast(t('noMenus', '暂无菜单,请配置菜单'))
    } catch (error) {
      failed.value = error
      tellFailure(error)
    } finally {
      isLoading.value = false
    }
  }

  async function openModule(module: ModuleNode) {
    if (!(await isReady())) return
    if (pageOfEntry(module, module.moduleCode)) remembered.moduleId.set(module.id)
    return openEntry(module, module.moduleCode)
  }

  /** Shows the new order at once; when it can't be saved, the old one comes back. */
  async function saveOrder(systemIds: number[]) {
    const orderBefore = limitApply.value
    limitApply.value = reordered(orderBefore, systemIds)
    try {
      await call.post('basicPort', 'SysSystemManagement/SaveAppUserConfig', limitApply.value)
      toast(t('orderSaved', '排序更新成功'))
    } catch (error) {
      limitApply.value = orderBefore
      showError(error)
    }
  }

  return {
    isLoading,
    failed,
    subApps,
    commonFunctions,
    awaitsCommon,
    systems,
    selected,
    selectSysId,
    load,
    getCommonlyFunc,
    saveOrder,
    openModule,
    openCommon: async (entry: CommonFunction) => (await isReady()) && openEntry(entry, entry.pluginCode),
    openSubApp: async ({ goToUrl }: SubApp) => (await isReady()) && stack.open(goToUrl),
  }
}
