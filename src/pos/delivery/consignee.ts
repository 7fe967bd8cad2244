import type { MemberAddress } from '@/members'
import { kept } from '@/store'
import { newDelivery, sale } from '../sale/state'
import { isDelivery } from '../sale/sale'
import { supplyFromOthers } from './lines'

/** How the goods get to the customer: 1 as a parcel, 2 fetched at another shop. */
export type Way = 1 | 2

/** The person who gets the goods, and the address, as they are being filled in. */
export interface Consignee {
  delivery: Way
  /** The id of the member's saved address; 0 for an address that was typed. */
  id: number
  addressTag: string
  contactPerson: string
  mobile: string
  phone: string
  adAreaLevel1: string
  adAreaLevel2: string
  adAreaLevel3: string
  completeAddress: string
  isDefault: boolean
  postCode: string
  posTage: number | string
  selfShop: number | string
  selfStock: number | string
  selfShopName: string
}

export const newConsignee = (): Consignee => ({
  delivery: 1,
  id: 0,
  addressTag: '',
  contactPerson: '',
  mobile: '',
  phone: '',
  adAreaLevel1: '',
  adAreaLevel2: '',
  adAreaLevel3: '',
  completeAddress: '',
  isDefault: false,
  postCode: '',
  posTage: '',
  selfShop: '',
  selfStock: '',
  selfShopName: '',
})

export const noPickUp = { selfShop: '', selfStock: '', selfShopName: '' }

/** A parcel to one of the member's addresses. */
export function consigneeAt(address: MemberAddress): Consignee {
  const fresh = newConsignee()
  const known = Object.entries(address).filter(([name, value]) => name in fresh && value !== null)
  return { ...fresh, ...Object.fromEntries(known), delivery: 1 }
}

/** The delivery that was entered for this sale, if any. */
export function chosenConsignee(): Consignee | undefined {
  const {
    addressId,
    consignee,
    consigneeMobile,
    consigneePhone,
    groupID: _group,
    adAreaLevel4: _area,
    ...fields
  } = sale.sdPosCacheorderConsignees
  return fields.delivery
    ? {
        ...fields,
        delivery: fields.delivery,
        id: addressId,
        contactPerson: consignee,
        mobile: consigneeMobile,
        phone: consigneePhone,
        isDefault: !!fields.isDefault,
      }
    : undefined
}

/** Writes the delivery into the sale. Goods that are picked up cost no postage, and a parcel has no pick-up shop. */
export function deliverTo({
  id: addressId,
  contactPerson: consignee,
  mobile: consigneeMobile,
  phone: consigneePhone,
  ...fields
}: Consignee) {
  if (fields.delivery === 2) supplyFromOthers()
  const deliveryFields = fields.delivery === 2 ? { posTage: 0 } : { posTage: Number(fields.posTage) || 0, ...noPickUp }
  sale.sdPosCacheorderConsignees = {
    groupID: kept.USER_INFO.get()?.groupId ?? 0,
    addressId,
    consignee,
    consigneeMobile,
    consigneePhone,
    adAreaLevel4: '',
    ...fields,
    ...deliveryFields,
  }
}

/** Clears all that was entered about the delivery. */
export const forgetDelivery = () => void (sale.sdPosCacheorderConsignees = newDelivery())

export const postage = () => (isDelivery() ? Number(sale.sdPosCacheorderConsignees.posTage) || 0 : 0)
