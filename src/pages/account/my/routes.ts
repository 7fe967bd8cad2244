import { definePages } from '@/platform'

const load = () => import('./PersonPage.vue')
export default [
  ...definePages('pages/Buyer/person', {
    person: {
      load,
      tab: { index: 6, text: '我的', languageKey: 'my', icon: 'person' },
      style: { navigationBarTitleText: ['my', '我的'] },
    },
  }),
  // One of the machines' pages, whose tab bar replaces the app's.
  ...definePages('pages/smartMachine', {
    my: { load, props: { isRoomService: true }, style: { navigationBarTitleText: ['my', '我的'] } },
  }),
]
