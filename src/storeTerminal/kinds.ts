/** A store asks for materials, for the props of its opening, or for those of every day. */
export interface RequestInfo {
  /** Names the rights, the review and the page whose shops are offered. */
  pageKey: string
  /** The services that read it, that save it, and that list its lines: they differ in their first letter. */
  service: string
  saving: string
  listing: string
  /** The setting that lists the finance classes it may have. */
  financeParameter: 'DZ00001' | 'DZ00010'
  detail: string
}

const folder = '/pages/StoreTerminal/PropsAndMaterials'

/** By the name that the page of their header knows them by. */
export const requestKinds = {
  materialReq: {
    pageKey: 'materialReq',
    service: 'MaterialReq',
    saving: 'materialReq',
    listing: 'MaterialReq',
    financeParameter: 'DZ00010',
    detail: `${folder}/materialReq/materialReqDetail`,
  },
  stPropApplicationForm: {
    pageKey: 'stPropApplicationForm',
    service: 'StPropApplicationForm',
    saving: 'stPropApplicationForm',
    listing: 'stPropApplicationForm',
    financeParameter: 'DZ00001',
    detail: `${folder}/stPropApplicationForm/stPropApplicationFormDetail`,
  },
  StoreDecoration: {
    pageKey: 'storeDecorationReqOrder',
    service: 'StoreDecorationReqOrder',
    saving: 'StoreDecorationReqOrder',
    listing: 'StoreDecorationReqOrder',
    financeParameter: 'DZ00001',
    detail: `${folder}/StoreDecoration/storedecorationDetail`,
  },
} satisfies Record<string, RequestInfo>
export type MenuUrl = keyof typeof requestKinds

/** Stands for no date. */
export const noDate = '3000-12-31T00:00:00Z'
