/** How this installation is set up. The file is public: nothing in it is a secret. */
export interface Settings {
  /** The chain's API gateway: knows the tenants, their versions and their extension services. */
  chainGateway: string
  /** Where the chain's own services, its data warehouse and its web pages are; empty where the gateway has them. */
  chainExtension: string
  /** The partners of the chain whose web apps get a token of theirs, and by what name they know the chain. */
  partnerHosts: string[]
  partnerSource: string
  /** The shops' property that says whether a deposit may be fetched in another one. */
  pickUpProperty: number
  /** The cloud's API gateway, asked when a group code is entered by hand. */
  cloudGateway: string
  /** Where the pictures of the chain's own documents are shown from, and those of its trial installation; empty where they lie with the tenant's. */
  chainPictures: string
  chainTrialPictures: string
  /** How the chain's two installations number what it sorts goods by: two properties, and the places of two more among its filters. */
  chainGoods: Record<'prod' | 'uat', { category: number; model: number; series: number; project: number }>
  /** The organisation whose business areas narrow the chain's lists, and the module whose remarks explain its figures. */
  areasOf: number
  figureRemarks: number
  /** The service in which customers confirm what they have received. */
  receiptService: string
  /** What has to be kept in mind when an organisation applies for goods; empty where nobody has written it down. */
  goodsCompliance: string
  /** Where the service for gross margins answers; without one its page says so. */
  grossMarginIp: string
  clientId: string
  /** 64 hex digits with which passwords are sealed for the sign-in host; empty where it takes them as typed. */
  passwordKey: string
  /** Hosts that this server passes requests on to, since browsers may not call them. */
  relayed: string[]
  /** Further hosts that may receive the user's token, such as the report server. */
  trustedHosts: string[]
  /** The chain's H5 application, up to its "/prod/h5Extend/". */
  h5Address: string
  /** The online viewer for office documents. */
  officeViewer: string
  /** A service that makes pictures small for the customer's screen, up to its "?url=". */
  imageProxy: string
  /** Static pictures of the guide pages. */
  CdnUrl: string
  /** The chain's messaging official account. */
  originalAPPID: string
  /** Which of the version service's channels this installation follows. */
  updateChannel: 'prod' | 'uat'
  appStoreAddress: string
  /** Hosts beside the chain's gateway from which a native app may take its new version. */
  packageHosts: string[]
  /** Where users find help, as the about page shows it; the site without its scheme. */
  supportSite: string
  officialAccount: string
  hotline: string
  /** How the chain's own RFID tags begin; empty where every tag counts. */
  tagPrefix: string
  /** The page that shows a customer his receipt; the QR code on the paper leads there. */
  receiptPage: string
  /** The page of a service that answers questions about the figures; BI offers it where there is one. */
  aiService: string
  /** Where the print service of a shop's PC answers; "{host}" is the PC as the print settings name it, with or without a port. */
  printService: string
  /** The address that platforms write down beside whoever asks for a waybill of theirs. */
  userIp: string
  /** Under which code the audits of designed styles go out, for all users. */
  designChecker: string
  /** Accounts to try the app with; only a sandbox offers any. */
  demoAccounts: { title: string; username: string; password: string }[]
}

declare module '@/platform/events' {
  interface AppEvents {
    /** A new token, after a sign-in or a refresh. */
    TOKEN_UPDATED: [{ token: string; aliToken: string; refresh: boolean }]
  }
}
