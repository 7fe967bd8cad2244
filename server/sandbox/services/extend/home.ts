import { chainMenusOf } from '../../chain/menus'
import { partnerToken } from '../../chain/webPages'
import { homePages } from '../../dashboards/homes'
import { only, Plain, service } from '../../service'

const success = (data: unknown) => new Plain({ code: 200, message: '', data })

/** The chain home: its pages, its menu and its partner's site. */
export default service('everybody', {
  'basicdata/home/page/query': (request) => success({ data: homePages(request) }),
  'owner/home/menu/category/list': ({ user, origin }) => success(chainMenusOf(user, origin)),
  'owner/WanDianZhang/getToken': only(['chainPages'], ({ world }) => success(partnerToken(world))),
})
