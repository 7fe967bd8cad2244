import { definePages } from '@/platform'

export default definePages('pages/BasicData/BasicMoudle/Base', {
  select: {
    load: () => import('@/select/SelectPage.vue'),
    props: { settings: { pageSize: 20, isMasterData: true, buttonText: ['Save', '保存'] } },
  },
})
