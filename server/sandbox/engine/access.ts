import { refuse, type Access, type Asking } from '../service'
import { finds } from './menus'
import { isHeadOffice, owns } from './ownership'

/** Runs before every call: the user must have access to the call and to the records that it names. */
export function mustHaveAccess(request: Asking, { menus, record }: Access) {
  const isFor = menus ? menus === 'everybody' || finds(request, menus) : isHeadOffice(request.user)
  if (!isFor) refuse('您没有该功能的权限')
  const named = [record?.(request) ?? []].flat()
  const others = named.find((one) => !owns(request, one))
  if (others) refuse(others.shopId ? '您没有这家店铺的权限' : '单据不存在或已被删除')
}
