import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/goodsPropertys', {
  goodsPropertys: {
    load: () => import('./PropertyList.vue'),
    style: { navigationBarTitleText: ['propertiesTitle', '属性'] },
  },
  propertysItem: {
    load: () => import('./PropertyValues.vue'),
    style: { navigationBarTitleText: ['propertyValues', '属性值'] },
  },
  specValue: { load: () => import('./SpecValues.vue'), style: { navigationBarTitleText: ['specValues', '规格值'] } },
})
