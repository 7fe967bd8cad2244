/**
 * The shopping guide who works on this device: signing in, rights and shops, and the online mall of these shops. Begin with
 * `session.ts`. Each page for guides stands behind `GuiderGuard.vue`.
 */
export { mall } from './mall'
export { guide, selectArea, type GuideAccount } from './session'
export { chatBridge, openChat, weCom } from './weCom'
export { employeeShops, firstShopCode, selectShop, workShops, type GuideShop, type WorkShop } from './shops'
