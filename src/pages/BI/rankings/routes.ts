import { definePages, type PageDefinition } from '@/platform'
import type { RankingName } from './rankings'

/** One frame shows all rankings. */
const rankingOf = (name: RankingName): PageDefinition[] => definePages(`pages/BI/${name}`, { [name]: { load: () => import('./RankingPage.vue'), props: { name } } })

export default [
  ...(['businessRanking', 'RankingStore', 'ShopRanking', 'clerk', 'ClerkRanking', 'seRetailOfflineDetail', 'seRetailOfflineStore', 'seRetailOnlineDetail', 'productRanking', 'CommodityDetails', 'SingleParagraph'] as const).flatMap(rankingOf),
  ...definePages('pages/BI', { 'seRetail/seRetail': { load: () => import('./RetailPage.vue') }, 'seRetailOffline/seRetailOffline': { load: () => import('./OfflinePage.vue') } }),
]
