/** The settings of this installation. The file is public: it must not contain secrets. */
export interface Settings {
  /** The chain's API gateway: knows the tenants, their versions and their extension services. */
  chainGateway: string
  /** Where the chain's own services, its data warehouse and its web pages are; empty where the gateway has them. */
  chainExtension: string
  /** The partners whose web apps get a token of their own, and the name under which they know the chain. */
  partnerHosts: string[]
  partnerSource: string
  /** The property of a shop that says whether deposits can be collected in another shop. */
  pickUpProperty: number
  /** The cloud's API gateway, asked when a group code is entered by hand. */
  cloudGateway: string
  /** The host of the pictures in the chain's own documents, and of its trial installation; empty when it is the tenant's. */
  chainPictures: string
  chainTrialPictures: string
  /** The ids of the product properties in the chain's two installations: two properties, and the positions of two more among the filters. */
  chainGoods: Record<'prod' | 'uat', { category: number; model: number; series: number; project: number }>
  /** The organisation whose business areas are offered as filters, and the module whose remarks explain the figures. */
  areasOf: number
  figureRemarks: number
  /** The service in which customers confirm what they have received. */
  receiptService: string
  /** Notes shown when an organisation applies for goods; may be empty. */
  goodsCompliance: string
  /** The address of the service for gross margins; without it its page says so. */
  grossMarginIp: string
  clientId: string
  /** 64 hex digits: the key with which passwords are encrypted for the sign-in host; empty where it takes them as typed. */
  passwordKey: string
  /** Hosts that browsers can't call: the app's own server passes requests on to them. */
  relayed: string[]
  /** Further hosts that may receive the user's token, such as the report server. */
  trustedHosts: string[]
  /** The chain's H5 application, up to its "/prod/h5Extend/". */
  h5Address: string
  /** The online viewer for office documents. */
  officeViewer: string
  /** A service that makes pictures smaller for the customer's screen, up to its "?url=". */
  imageProxy: string
  /** Static pictures of the guide pages. */
  CdnUrl: string
  /** The chain's messaging official account. */
  originalAPPID: string
  /** The channel of the version service that this installation follows. */
  updateChannel: 'prod' | 'uat'
  appStoreAddress: string
  /** Further hosts from which a native app may install new versions, beside the chain's gateway. */
  packageHosts: string[]
  /** The help website shown on the about page, without "https://". */
  supportSite: string
  officialAccount: string
  hotline: string
  /** The prefix of the chain's own RFID tags; empty to accept every tag. */
  tagPrefix: string
  /** The page that shows customers their receipt; the QR code on the paper leads there. */
  receiptPage: string
  /** A page that answers questions about the figures; BI shows a link where it is set. */
  aiService: string
  /** The address of the print service on a shop's PC; "{host}" is the PC in the print settings, with or without a port. */
  printService: string
  /** The IP address that delivery platforms record for each waybill. */
  userIp: string
  /** The user code that is sent with audits of designed styles. */
  designChecker: string
  /** Accounts for trying out the app; only a sandbox has any. */
  demoAccounts: { title: string; username: string; password: string }[]
}

declare module '@/platform/events' {
  interface AppEvents {
    /** A new token, after a sign-in or a refresh. */
    TOKEN_UPDATED: [{ token: string; aliToken: string; refresh: boolean }]
  }
}
