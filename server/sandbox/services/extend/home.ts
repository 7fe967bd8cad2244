import { menusOf } from '../../chain/menus'
import { partnerToken } from '../../chain/sites'
import { homePages } from '../../dashboards/homes'
import { only, Plain, service } from '../../service'

const found = (data: unknown) => new Plain({ code: 200, message: '', data })

/** The chain home: its pages, its menu and its partner's site. */
export default service('everybody', {
  'basicdata/home/page/query': (request) => found({ data: homePages(request) }),
  'owner/home/menu/category/list': ({ user, origin }) => found(menusOf(user, origin)),
  'owner/WanDianZhang/getToken': only(['chainPages'], ({ world }) => found(partnerToken(world))),
})
