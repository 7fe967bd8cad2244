import { definePages } from '@/platform'

export default definePages('pages/inv', {
  'otherComeEnterStatement/otherComeEnterStatementList': {
    load: () => import('./StatementPage.vue'),
    props: { direction: 'in' },
  },
  'otherComeOutStatement/otherComeOutStatementList': {
    load: () => import('./StatementPage.vue'),
    props: { direction: 'out' },
  },
})
