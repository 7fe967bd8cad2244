import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { showError } from '@/api'
import { loadModuleTree, tellFailure } from '@/components'
import { loadChainMenus, type MenuCategory } from '@/start'
import { noteActivities } from '@/writeOff'
import { narrowed, permitted } from './menus'
import { useFavourites } from './useFavourites'

/** The pause in typing (ms) after which the search starts. */
const pause = 1000

/** The chain's menus that the user may open, the favourites among them, and the search in both. */
export function useSquare() {
  const isLoaded = ref(false)
  const failed = shallowRef<unknown>()
  const allCategories = shallowRef<MenuCategory[]>([])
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

  const askFavourites = () => loadFavourites(allCategories.value.flatMap(({ menus }) => menus ?? []))

  async function load() {
    failed.value = undefined
    try {
      const [categories, tree] = await Promise.all([loadChainMenus(), loadModuleTree(undefined, { ofLauncher: false })])
      noteActivities(tree)
      allCategories.value = permitted(categories, tree)
      isLoaded.value = true
      await askFavourites()
    } catch (error) {
      // A menu that is already on the screen stays there.
      if (isLoaded.value) return showError(error)
      failed.value = error
      tellFailure(error)
    }
  }

  return {
    isLoaded,
    failed,
    typed,
    keyword,
    search,
    load,
    isEmpty: computed(() => !allCategories.value.length),
    categories: computed(() =>
      keyword.value ? narrowed(allCategories.value, ({ name }) => name.includes(keyword.value)) : allCategories.value,
    ),
    favourites: computed(() => favourites.value.filter(({ name }) => name.includes(keyword.value))),
    add: (menu: Parameters<typeof add>[0]) => add(menu, askFavourites),
    remove: (menu: Parameters<typeof remove>[0]) => remove(menu, askFavourites),
  }
}
