import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { showError } from '@/api'
import { loadModuleTree } from '@/components'
import { loadChainMenus, type MenuCategory } from '@/start'
import { narrowed, permitted } from './menus'
import { useFavourites } from './useFavourites'

/** How long, in ms, somebody may pause while he types what he looks for. */
const pause = 1000

/** The chain's menus as far as the user may open them, his favourites among them, and what he looks for in both. */
export function useSquare() {
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const all = shallowRef<MenuCategory[]>([])
  const { favourites, load: loadFavourites, add, remove } = useFavourites()
  const typed = ref('')
  const keyword = ref('')
  let timer: ReturnType<typeof setTimeout> | undefined
  const search = () => void (keyword.value = typed.value.trim())
  watch(typed, () => {
    clearTimeout(timer)
    timer = setTimeout(search, pause)
  })
  onScopeDispose(() => clearTimeout(timer))

  const askFavourites = () => loadFavourites(all.value.flatMap(({ menus }) => menus ?? []))

  async function load() {
    if (state.value === 'failed') state.value = 'loading'
    try {
      const [categories, tree] = await Promise.all([loadChainMenus(), loadModuleTree(undefined, { isWhole: true })])
      all.value = permitted(categories, tree)
      state.value = 'ready'
      await askFavourites()
    } catch (error) {
      // What is there already stays.
      if (state.value === 'loading') state.value = 'failed'
      showError(error)
    }
  }

  return {
    state,
    typed,
    keyword,
    search,
    load,
    isEmpty: computed(() => !all.value.length),
    categories: computed(() =>
      keyword.value ? narrowed(all.value, ({ name }) => name.includes(keyword.value)) : all.value,
    ),
    favourites: computed(() => favourites.value.filter(({ name }) => name.includes(keyword.value))),
    add: (menu: Parameters<typeof add>[0]) => add(menu, askFavourites),
    remove: (menu: Parameters<typeof remove>[0]) => remove(menu, askFavourites),
  }
}
