import { definePages } from '@/platform'

const shop = () => import('./shop')
/** The type of activity that belongs to each function of the launcher. */
const functions = {
  ReservationShopApp: 10,
  DrawlotActApp: 1,
  RegistrationActivityApp: 2,
  MedalBenefitApp: 3,
  TurnplateActApp: 4,
  GuaguaCardActApp: 5,
  SlotActivityApp: 6,
  GashaponActApp: 7,
}

export default definePages('pages/writeOff', {
  'activeScanning/activeScanning': {
    load: () => import('./ScanPage.vue'),
    moduleCode: Object.fromEntries(Object.entries(functions).map(([code, type]) => [code, `activeType=${type}`])),
  },
  'ManualWriteOff/ManualWriteOff': {
    load: () => import('@/writeOff/TypeFrame.vue'),
    loadProps: async () => (await shop()).typed,
  },
  'WriteOffDetails/WriteOffDetails': {
    load: () => import('@/writeOff/DetailsFrame.vue'),
    loadProps: async () => (await shop()).details,
  },
  'WriteOffRecord/WriteOffRecord': {
    load: () => import('@/writeOff/RecordsFrame.vue'),
    loadProps: async () => (await shop()).recordList,
  },
})
