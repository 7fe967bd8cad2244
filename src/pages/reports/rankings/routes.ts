import { definePages, type PageDefinition } from '@/platform'
import type { RankingName } from './rankings'

/** One page component shows all rankings. */
const rankingOf = (name: RankingName): PageDefinition[] =>
  definePages(`pages/BI/${name}`, { [name]: { load: () => import('./RankingPage.vue'), props: { name } } })

export default [
  ...(
    [
      'businessRanking',
      'RankingStore',
      'ShopRanking',
      'clerk',
      'ClerkRanking',
      'seRetailOfflineDetail',
      'seRetailOfflineStore',
      'seRetailOnlineDetail',
      'productRanking',
      'CommodityDetails',
      'SingleParagraph',
      'commodityAll',
      'StoreArea',
      'ProvincialStores',
      'storeDetails',
      'SalesStatus',
      'shopperEfficiency',
      'storePeopledetailed',
      'memberDetails',
    ] as const
  ).flatMap(rankingOf),
  ...(['channelAmount', 'wholesaleSalesReturn'] as const).flatMap((family) =>
    (['opareaPage', 'apareaPage', 'shopPage'] as const).flatMap((level) =>
      definePages(`pages/BI/${family}`, {
        [level]: { load: () => import('./RankingPage.vue'), props: { name: `${family}/${level}` } },
      }),
    ),
  ),
  // The overview and the menu open the same wholesale pages.
  ...definePages(
    'pages/BI',
    Object.fromEntries(
      ['channelPages', 'seWholesaleSales'].map((name) => [
        `${name}/${name}`,
        { load: () => import('./wholesale/ChannelPage.vue') },
      ]),
    ),
  ),
  ...definePages('pages/BI', {
    'seRetail/seRetail': { load: () => import('./RetailPage.vue') },
    'seRetailOffline/seRetailOffline': { load: () => import('./OfflinePage.vue') },
  }),
]
