import { functionsOf, openEntry, type ModuleNode } from '@/components'
import { pages, routeOfModule } from '@/platform'
import type { ChainMenu, MenuCategory } from '@/start'

const guider = 20
const guiderEntry = 'guider_quick'

/** The menus that the user's modules allow, in their categories. */
export function permitted(categories: MenuCategory[], tree: ModuleNode[]) {
  const allowedCodes = new Set([
    guiderEntry,
    ...tree
      .flatMap(functionsOf)
      .filter(({ systemId }) => systemId !== guider)
      .map(({ moduleCode }) => moduleCode),
  ])
  return narrowed(
    categories.filter(({ status }) => status),
    (menu) => menu.status && allowedCodes.has(menu.moduleCode),
  )
}

/** Each category with those of its menus that fit, where there are any. */
export const narrowed = (categories: MenuCategory[], fits: (menu: ChainMenu) => boolean) =>
  categories
    .map((category) => ({ ...category, menus: (category.menus ?? []).filter(fits) }))
    .filter(({ menus }) => menus.length)

/** Opens a menu: a page of the app where there is one, else what the chain has on the web. */
export async function openMenu(menu: ChainMenu, isFavourite = false) {
  const { finerptUrl, isFinerpt, url } = menu.menuJson
  const code = isFavourite ? menu.moduleCode : menu.menuJson.moduleCode
  const ownPage = code !== 'appWdz' && routeOfModule(code)
  if (!ownPage && !finerptUrl && url === guiderEntry) return pages.root.open('/pages/guider/login/login')
  const web = ownPage ? {} : { finerptUrl, isFinerpt, fineRptParm: '{userId}-{groupId}-{platfrom}-{ouId}' }
  await openEntry(web, code, isFavourite ? '跳转路径有误' : undefined)
}
