import type { MenuGroup, MenuModule } from '../useMenus'

/** The fields of a favourite, as the back end keeps them. */
const favourite = ({ moduleCode, moduleName, status, seq }: MenuModule) => ({
  blockId: 4,
  pluginCode: moduleCode,
  pluginName: moduleName,
  pluginContent: '',
  status,
  seq,
  pluginContentCreateUpdateInputDto: {},
})

/** All functions that are favourites after the user's changes, in menu order. */
export const chosenFavourites = (groups: MenuGroup[], switched: Record<string, boolean>) =>
  groups
    .flatMap((group) => group.childNodes)
    .filter((module) => switched[module.moduleCode] ?? module.isStart)
    .map(favourite)
