/**
 * The answer of `Language/GetLanguages`. A language may name the device languages it covers, in `languageNameApp`; without it "en" stands
 * for all that begin with it.
 */
export interface Languages {
  items: { name: string; displayName: string; languageName?: string; languageNameApp?: string }[]
  defaultLanguageName: string
}

/*
 * Lists of bills are asked for with the user's organisation. We assume that its number also finds what the companies below it have:
 * otherwise a head office above several companies has empty lists until somebody chooses one of them.
 */

export type GuessedRights = Record<string, Record<string, string | boolean>>
/**
 * Rights for each page that a chain may store under other names. If the service's answer lacks such a right, another
 * right decides in its place, or everybody may (`true`). Otherwise nobody could request materials, take goods back at a
 * till or hand over a shift. "*" stands for all other names. Some chains leave out a right that they refuse, instead of
 * returning `false`. For these, write `false` here.
 */
export const guessedRights: GuessedRights = {
  MPOS: {
    '*': true,
    ChangeDiscountSales: false,
    ChangeAmountSales: false,
    CommodityFilePrice: false,
    PosVipRechargeRefund: false,
    abnormalRefund: 'PosVipRechargeRefund',
  },
  groupPurchase: { '*': true },
  quickSettings: { Update: true },
  onlyCode: { Update: true },
  shopExpense: { Create: true, Update: true },
  customerApplication: { Create: true },
  custCancellingApplyPage: { Create: true },
  shopApplication: { Create: true },
  cancellingApplyPage: { Create: true },
  PreOpeningShop: { Create: true, Update: true, Send: true },
  materialReq: { Create: 'Update' },
  stPropApplicationForm: { Create: 'Update' },
  storeDecorationReqOrder: { Create: 'Update', AntiSend: 'Send', AntiAudit: 'Audit' },
  repairBill: { AntiSend: 'Send' },
  stocktakingOrder: { Update: 'Create' },
  purchaseOrder: { Circulation: true },
  buyOutBill: { Circulation: true, DeleteDtl: 'Update' },
  newProductOrder: { DeleteDtl: 'Update' },
}
