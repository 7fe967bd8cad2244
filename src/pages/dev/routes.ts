import { definePages } from '@/platform'

/** Only while developing: `/#/dev/controls` shows the shared controls. */
export default import.meta.env.DEV
  ? definePages('dev', {
      controls: { load: () => import('./ControlsPage.vue'), public: true, style: { navigationBarTitleText: '控件' } },
    })
  : []
