import { service, type Request } from '../../service'
import { accounts } from '../../world/people'

interface CommonFunction {
  pluginCode: string
  pluginName: string
}

/** Shop managers start with requests for goods, with both warehouses filled in. */
const ofManagers: CommonFunction[] = [
  { pluginCode: 'MPOS', pluginName: 'POS收银' },
  { pluginCode: 'listOfRequirementsForShopTools', pluginName: '要货申请单' },
  { pluginCode: 'transferReceiptForShopTools', pluginName: '调拨入库单' },
  { pluginCode: 'transferOutOfStockForShopTools', pluginName: '调拨出库单' },
  { pluginCode: 'stocktakingOrderForShopTools', pluginName: '盘点单' },
]

/** Each user's favourites. Without any the app shows its own. */
const favourites = (world: Request['world']) =>
  world.keep(
    'commonFunctions',
    () =>
      new Map<number, CommonFunction[]>(
        accounts()
          .filter(({ roleCodes }) => roleCodes[0] === 'manager')
          .map(({ userId }) => [userId, ofManagers]),
      ),
  )

export default service('everybody', {
  GetCommonFunctions: ({ user, world }) => ({ basHomePluginDtos: favourites(world).get(user.userId) ?? [] }),
  FavoritesModule({ input, user, world }) {
    const all = favourites(world)
    const others = (all.get(user.userId) ?? []).filter(({ pluginCode }) => pluginCode !== input.moduleCode)
    all.set(
      user.userId,
      Number(input.type) ? others : [...others, { pluginCode: input.moduleCode, pluginName: input.moduleName }],
    )
  },
  UpdateCommonFunctions({ body, user, world }) {
    favourites(world).set(user.userId, body as CommonFunction[])
  },
})
