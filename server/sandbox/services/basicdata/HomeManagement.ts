import { service, type Request } from '../../service'
import { accounts } from '../../world/people'

/** Shop managers start with requests for goods, with both warehouses filled in. */
const ofManagers = [
  'MPOS',
  'listOfRequirementsForShopTools',
  'transferReceiptForShopTools',
  'transferOutOfStockForShopTools',
  'stocktakingOrderForShopTools',
]

/** The codes of each user's favourites. Without favourites the app shows its own choice. */
const favourites = (world: Request['world']) =>
  world.keep(
    'commonFunctions',
    () =>
      new Map<number, string[]>(
        accounts()
          .filter(({ roleCodes }) => roleCodes[0] === 'manager')
          .map(({ userId }) => [userId, ofManagers]),
      ),
  )

export default service('everybody', {
  GetCommonFunctions: ({ user, world }) => ({
    basHomePluginDtos: (favourites(world).get(user.userId) ?? []).map((pluginCode) => ({ pluginCode })),
  }),
  FavoritesModule({ input, user, world }) {
    const all = favourites(world)
    const others = (all.get(user.userId) ?? []).filter((code) => code !== input.moduleCode)
    all.set(user.userId, Number(input.type) ? others : [...others, input.moduleCode])
  },
  UpdateCommonFunctions({ body, user, world }) {
    favourites(world).set(
      user.userId,
      (body as { pluginCode: string }[]).map(({ pluginCode }) => pluginCode),
    )
  },
})
