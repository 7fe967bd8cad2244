import { menusOf } from '../../../../../chain/menus'
import { Plain, service } from '../../../../../service'

export default service('everybody', {
  list: ({ user, origin }) => new Plain({ code: 200, message: '', data: menusOf(user, origin) }),
})
