import { definePages } from '@/platform'

export default definePages('pages/userYinsi', {
  userYinsi: {
    load: () => import('@/components/LegalPage.vue'),
    props: { file: '/legal/userYinsi.html' },
    public: true,
    style: { navigationBarTitleText: '隐私策略' },
  },
})
