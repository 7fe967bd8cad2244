import { computed, shallowRef } from 'vue'
import { call, session, showError, rowsFrom, type Translate } from '@/api'
import { tellFailure } from '@/components'
import { loadModuleTree, type ModuleNode } from '@/components/moduleTree'
import { pageOfEntry } from '@/components/openEntry'
import { hasPage } from '@/platform'
import { kept } from '@/store'
import { allFunc, type MenuGroup, type MenuModule } from './kept'
export type { MenuGroup, MenuModule } from './kept'

interface CommonFunctions {
  basHomePluginDtos?: { pluginCode: string }[]
}

/** The groups of the store-affairs system with all their functions: one that has no page yet may be a favourite all the same. */
function groupsOf(tree: ModuleNode[], favourites: string[]): MenuGroup[] {
  const system = tree.find((node) => node.systemId === 22)
  return ((system?.childNodes ?? []) as MenuGroup[]).map((group) => ({
    ...group,
    childNodes: (group.childNodes ?? []).map((module) => ({
      ...module,
      isStart: favourites.includes(module.moduleCode),
    })),
  }))
}

/** The menu as the user sees it: the functions that have a page, and the groups that have any. */
const shownGroups = (groups: MenuGroup[] = []) =>
  groups
    .map((group) => ({
      ...group,
      childNodes: group.childNodes.filter((module) => hasPage(pageOfEntry(module, module.moduleCode) ?? '')),
    }))
    .filter((group) => group.childNodes.length)

/** The name of a function, which a chain's texts have under its address or its code. */
export const nameOf = ({ url, moduleCode, moduleName }: MenuModule, t: Translate) =>
  t(url || moduleCode, t(moduleCode, moduleName))

export function useMenus() {
  const groups = shallowRef(shownGroups(allFunc.get()))
  const isLoaded = shallowRef(false)
  const failure = shallowRef<unknown>()

  async function load() {
    failure.value = undefined
    try {
      const [tree, common] = await Promise.all([
        loadModuleTree(),
        call.get<CommonFunctions>(
          'basicPort',
          'HomeManagement/GetCommonFunctions',
          { isApp: true },
          { lastKnown: true },
        ),
      ])
      const allGroups = groupsOf(
        tree,
        (common?.basHomePluginDtos ?? []).map((plugin) => plugin.pluginCode),
      )
      allFunc.set(allGroups)
      groups.value = shownGroups(allGroups)
      isLoaded.value = true
    } catch (error) {
      if (groups.value.length) return showError(error)
      failure.value = error
      tellFailure(error)
    }
  }

  return {
    groups,
    isLoaded,
    failure,
    load,
    favourites: computed(() => groups.value.flatMap((group) => group.childNodes).filter((module) => module.isStart)),
  }
}

interface Message {
  billName: string
}

/** How many bills wait for the user, by the name of their kind. */
export function usePendingCounts() {
  const counts = shallowRef<Record<string, number>>({})
  async function load() {
    const user = session.user.value
    const query = {
      groupId: user?.groupId,
      ouId: kept.ouId.get(),
      userId: user?.userId,
      IsTotal: false,
      isSetCach: 1,
      status: 1,
      dateType: 2,
      skipCount: 0,
      maxResultCount: 500,
      billTypeId: 3,
    }
    try {
      const messages = rowsFrom<Message>(
        await call.get('messagePort', 'MsgBillconfig/GetBillMsgPageList', query, { quiet: true }),
      )
      const found: Record<string, number> = {}
      for (const { billName } of messages) found[billName] = (found[billName] ?? 0) + 1
      counts.value = found
    } catch {
      // The counts are an extra: the menus work without them.
    }
  }
  return { counts, load }
}
