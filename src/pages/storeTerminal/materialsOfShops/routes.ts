import { definePages } from '@/platform'

export default definePages('pages/StoreTerminal/PropsAndMaterials/ShopMat', {
  ShopMatList: {
    load: () => import('./MaterialsOfShops.vue'),
    style: { navigationBarTitleText: ['materialsOfShops', '店铺物料'] },
    moduleCode: 'ShopMat',
  },
})
