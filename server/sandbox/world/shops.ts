export interface Shop {
  id: number
  shopName: string
  shopCode: string
  shopWorkPropertyid: number
  customerSupplierId: number
  stockId: number
  stockName: string
  type: number
  memberOuId: number
  memberOuName: string
  /** 0 means that the shop can't be chosen any more, or not yet. */
  status?: number
  /** 2 means open. */
  operatingStatus?: number
  /** The record as it was saved, including fields that only the shop's page uses. */
  sent?: Record<string, unknown>
}

export const newShop = (id: number, shopName: string, stockId: number): Shop => ({
  id,
  shopName,
  shopCode: `S${id}`,
  shopWorkPropertyid: 1,
  customerSupplierId: 500 + id,
  stockId,
  stockName: `${shopName}仓`,
  type: 0,
  memberOuId: 3,
  memberOuName: '示范零售',
  status: 1,
  operatingStatus: 2,
})

export const shops = (): Shop[] => [newShop(11, '人民路店', 21), newShop(12, '解放路店', 22), newShop(13, '滨江店', 23)]
