/** What the pages rely on and no contract says yet. The sandbox answers as it is written here. */
import { call } from '@/api'

export interface RolesOfUser {
  /**
   * The codes of a user's roles, in the answer of `User/Get`. Where they are missing, nobody knows the roles: a save leaves
   * them out, and they stay as they are until somebody chooses new ones.
   */
  roleCodes?: string[]
}

/** Goods are saved with their lists inside: properties, specifications, SKUs, pictures, units. Otherwise none are saved. */
export const savingGoods = {
  create: (goods: object) => call.post<{ id: number }>('basicPort', 'ProductManagement/Create', goods),
  update: (goods: object) => call.put('basicPort', 'ProductManagement/Update', goods),
}

/** A row of `BasParaConfig/GetResource`, from which a property's value is chosen. With other names its choices are blank. */
export interface Resource {
  itemValue: number
  itemName: string
}
