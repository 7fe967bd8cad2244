import { areas } from '../world/branches'

/** Business areas and payment terms, by which records say where a customer is and when the customer pays. */
export const areaName = (id: unknown) => areas.find((area) => area.id === Number(id))?.name ?? ''
export const paymentTerms = ['月结30天', '货到付款', '预付三成'].map((termName, index) => ({
  id: index + 1031,
  termName,
  termCode: `FK${index + 1}`,
  status: 1,
}))
export const termName = (id: unknown) => paymentTerms.find((term) => term.id === Number([id].flat()[0]))?.termName ?? ''
export const contactClasses = [
  ['重点客户', 1],
  ['普通客户', 2],
  ['原料供应商', 3],
  ['成衣供应商', 4],
].map(([className, id]) => ({ id: Number(id), className, childNodes: [] }))
export const className = (id: unknown) => contactClasses.find((one) => one.id === Number(id))?.className ?? ''
