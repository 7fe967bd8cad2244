import { shallowRef } from 'vue'
import { call, showError } from '@/api'
import { mayBeDone } from '@/changes'
import { toast } from '@/platform'
import type { ChainMenu } from '@/start'

/** The user's favourite menus. A change is shown at once; changes are saved one after the other, and a refused one is undone. */
export function useFavourites() {
  const favourites = shallowRef<ChainMenu[]>([])
  let sending: Promise<unknown> = Promise.resolve()
  /** Identifies the latest request, so that answers to earlier ones are ignored. */
  let latestRequestNo = 0

  /** The user's favourites that can still be opened. */
  async function load(menus: ChainMenu[]) {
    const requestNo = ++latestRequestNo
    await sending
    const query = { isApp: true }
    const answer = await call.get<{ basHomePluginDtos?: { pluginCode: string }[] | null } | null>(
      'basicPort',
      'HomeManagement/GetCommonFunctions',
      query,
      { lastKnown: true, quiet: true },
    )
    if (requestNo !== latestRequestNo) return
    const found = (answer?.basHomePluginDtos ?? []).map(({ pluginCode }) =>
      menus.find(({ moduleCode }) => moduleCode === pluginCode),
    )
    favourites.value = [...new Set(found)].filter((menu) => menu !== undefined)
  }

  const without = ({ id }: ChainMenu) => favourites.value.filter((menu) => menu.id !== id)

  function change(menu: ChainMenu, type: 0 | 1, reload: () => Promise<unknown>) {
    latestRequestNo++
    const place = favourites.value.findIndex(({ id }) => id === menu.id)
    favourites.value = type ? without(menu) : [...favourites.value, menu]
    const { moduleCode, moduleName } = type ? { moduleCode: menu.moduleCode, moduleName: menu.name } : menu.menuJson
    sending = sending
      .then(() => call.post('basicPort', 'HomeManagement/FavoritesModule', { moduleCode, moduleName, seq: 0, type }))
      .then(
        () => toast('操作成功'),
        (error) => {
          showError(error)
          // The outcome isn't known: load the list again.
          if (mayBeDone(error)) return void reload()
          favourites.value = type ? without(menu).toSpliced(place, 0, menu) : without(menu)
        },
      )
  }

  return {
    favourites,
    load,
    add(menu: ChainMenu, reload: () => Promise<unknown>) {
      if (favourites.value.some(({ id }) => id === menu.id)) return toast('已添加了该菜单')
      change(menu, 0, reload)
    },
    remove: (menu: ChainMenu, reload: () => Promise<unknown>) => change(menu, 1, reload),
  }
}
