import { service, type Request } from '../../service'

interface CommonFunction {
  pluginCode: string
  pluginName: string
}

/** Each user's favourites; the app offers some of its own until there are any. */
const favourites = (world: Request['world']) => world.keep('commonFunctions', () => new Map<number, CommonFunction[]>())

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
