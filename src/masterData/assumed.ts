/** What the pages rely on, though no contract confirms it yet. The sandbox answers as described here. */
import { call } from '@/api'

export interface RolesOfUser {
  /**
   * The codes of a user's roles, in the answer of `User/Get`. If they are missing, the roles are unknown: a save leaves them
   * out, and they stay unchanged until somebody chooses new ones.
   */
  roleCodes?: string[]
}

/**
 * Goods are saved together with their lists: properties, specifications, SKUs, pictures, units. If the service doesn't accept
 * them like this, none of the lists are saved.
 */
export const savingGoods = {
  create: (goods: object) => call.post<{ id: number }>('basicPort', 'ProductManagement/Create', goods),
  update: (goods: object) => call.put('basicPort', 'ProductManagement/Update', goods),
}

/** A row of `BasParaConfig/GetResource`, from which a property's value is chosen. With other names its choices are blank. */
export interface Resource {
  itemValue: number
  itemName: string
}
