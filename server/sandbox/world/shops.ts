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
}

const shop = (id: number, shopName: string, stockId: number): Shop => ({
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
})

export const shops = (): Shop[] => [shop(11, '人民路店', 21), shop(12, '解放路店', 22), shop(13, '滨江店', 23)]
