import type { HomeTile } from '@/components'

/** The functions of master data. Suppliers have no module code of their own, so users who may see shops see suppliers, too. */
export const functionArray: HomeTile[] = [
  { moduleCode: 'APP-StaffData', name: ['APP-StaffData', '职员'] },
  { moduleCode: 'APP-UserData', name: ['APP-UserData', '用户资料'] },
  { moduleCode: 'APP-StoreData', name: ['APP-StoreData', '仓库'] },
  { moduleCode: 'APP-ShopData', name: ['APP-ShopData', '店铺'] },
  { moduleCode: 'APP-CustomData', name: ['APP-CustomData', '客户'] },
  {
    moduleCode: 'APP-ShopData',
    name: ['supplier', '供应商'],
    address: '/pages/BasicData/BasicMoudle/supplierData/supplierDataList',
  },
  { moduleCode: 'APP-GoodsData', name: ['APP-GoodsData', '商品'] },
  { moduleCode: 'quickSettings', name: ['quickSettings', '运营参数'] },
]
