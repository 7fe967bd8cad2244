import { definePages } from '@/platform'

export default definePages('pages/userXieyi', {
  userXieyi: {
    load: () => import('@/components/LegalPage.vue'),
    props: { file: '/legal/userXieyi.html' },
    public: true,
    style: { navigationBarTitleText: '用户协议' },
  },
})
