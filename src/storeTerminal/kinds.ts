/** The kinds of request: for materials, for the props of an opening, and for everyday props. */
export interface RequestInfo {
  /** The name for its rights, its review and the list of its shops. */
  pageKey: string
  /** The services that read it, save it and list its lines: their names differ in the first letter. */
  service: string
  saving: string
  listing: string
  /** The setting with the finance classes it may have. */
  financeParameter: 'DZ00001' | 'DZ00010'
  detail: string
}

const folder = '/pages/StoreTerminal/PropsAndMaterials'

/** The kinds of requests, by the names that their header page uses. */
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

/** The service's value for "no date". */
export const noDate = '3000-12-31T00:00:00Z'
