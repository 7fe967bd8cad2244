/** A node of the module tree: a system, a group below it, or a function without children. */
export interface Module {
  id: number
  moduleCode: string
  moduleName: string
  systemId: number
  /** The key by which a system's own pages know the module. */
  url: string
  icon: string
  /** Kind of a store-affairs group: 1 applications, 2 inbound, 3 outbound, 4 stock, 5 omni-channel. */
  type?: number
  status: boolean
  seq: number
  isStart: boolean
  /** The page that a function of the supply chain opens. */
  router?: string
  childNodes: Module[]
  /** For functions that open web content. */
  finerptUrl?: string
  isFinerpt?: number
  fineRptParm?: string
}

type Below = Record<string, string | [name: string, below: Below]>

/** Code → name, or name and what stands below it. A sub-app that needs more functions adds its line here. */
const systems: [systemId: number, tree: Below][] = [
  [
    23,
    {
      MPOS: [
        'POS',
        {
          MPOSSale: [
            '收银',
            {
              MPOS: 'POS收银',
              UseScanVerificationApp: [
                '活动核销',
                {
                  ReservationShopApp: '门店预约',
                  DrawlotActApp: '预约抽签',
                  RegistrationActivityApp: '活动报名',
                  MedalBenefitApp: '福利兑奖码',
                  TurnplateActApp: '大转盘',
                  GuaguaCardActApp: '刮刮卡',
                  SlotActivityApp: '老虎机',
                  GashaponActApp: '扭蛋机',
                },
              ],
            },
          ],
        },
      ],
    },
  ],
  [
    22,
    {
      ShopTools: [
        '店务',
        {
          applyForShopTools: [
            '申请',
            {
              applicationForAllocationForShopTools: '调拨申请单',
              listOfRequirementsForShopTools: '要货申请单',
              returnInvoiceForShopTools: '退货申请单',
              disabilityReturnApplicationForShopTools: '残次退货申请单',
              otherApplicationForShopTools: '其它入库申请单',
              otherOutOfStockApplyForShopTools: '其它出库申请单',
              demandForecastForShopTools: '新品首配单',
              procurementOrderForShopTools: '补货单',
              buyOutOrderForShopTools: '买断单',
            },
          ],
          inForShopTools: [
            '入库',
            {
              transferReceiptForShopTools: '调拨入库单',
              otherWarehousingReceiptsForShopTools: '其它入库单',
              inboundScanningForShopTools: '入库扫描',
              receiveAndInspectForShopTools: '收货验收',
            },
          ],
          outForShopTools: [
            '出库',
            {
              transferOutOfStockForShopTools: '调拨出库单',
              otherOuthousingReceiptsForShopTools: '其它出库单',
              outboundScanningForShopTools: '出库扫描',
              pickUpOrderForShopTools: '拣货装箱',
            },
          ],
          invForShopTools: [
            '库存',
            {
              stocktakingOrderForShopTools: '盘点单',
              batchInventoryForShopTools: '批次库存查询',
              storageLocationBindingForShopTools: '储位绑定',
              priceInventoryInquiryForShopTools: '价格库存查询',
              rearCompartmentSettingsForShopTools: '前后仓设置',
              storeBackWarehouseManagementForShopTools: '店铺后仓管理',
              backWarehouseRecordQueryForShopTools: '后仓记录查询',
            },
          ],
          allChannelsForShopTools: ['全渠道', { allChannelsInvoiceReviewForShopTools: '发货单' }],
        },
      ],
    },
  ],
  [
    36,
    {
      Accounting: [
        '财务',
        {
          APPFinance: [
            '财务',
            {
              incentiveAnalysis: '激励分析',
              commissionanalysis: '佣金分析',
              retail_gros_profit_analysis: '零售毛利分析',
              shopExpense: '店铺费用',
              Monthlyexpensestatement: '月度费用结算',
              monthlyShopPerformanceTarget: '月度业绩目标',
              dailypaymentStatement: '货款日结单',
              receiptConfirmMobile: '收货确认',
              confirmGoodsBusiness: '收货确认(业务)',
              eventsPlaza: '活动广场',
            },
          ],
        },
      ],
    },
  ],
  [
    37,
    {
      Report: [
        '查询',
        {
          biReportDay: '每日业绩',
          appRetailAnlyize: '零售分析',
          retailAnalysisSalesPerson: '零售分析（业务员）',
          retailAnalysisSalesProvinceManager: '零售分析（省区经理）',
          SalesMargin: '销售毛利',
          salesMarginOrg: '组织销售毛利',
          storeCollectionAnalysis: '店铺收款分析',
          appshopactualreceipt: '店铺实收',
          Retailquery: '销售明细',
          singleStoreDaySales: '单店日销售',
          singleStoreMonthlySales: '单店月销售',
          grouppurchaseReport: '团购申请单',
          availableInventoryReport: '可用库存查询',
          changesInStoreInventory: '店铺库存变动',
          storeInventoryInquiry: '店铺库存查询',
          invAccountsChart: '库存台账',
          onlyCode: '唯一码档案',
          inventoryCheck: '自建库存查询',
          biStoreProfitReport: '店铺利润',
          biExpenseReport: '费用报表',
          orderTrackingReport: '订单跟踪',
          buyoutBalance: '买断余额查询',
          buyoutOrderTracking: '买断订单跟踪',
          outstockSales: '缺货销售订单',
          memberInquiry: '会员查询',
          PointsRedemptionRecord: '积分兑换记录',
          shortageIntention: '缺货意向登记',
          supplyPriceQuery: '供货价查询',
        },
      ],
    },
  ],
  [20, { guider: ['导购', {}] }],
  [
    35,
    {
      APPBI: [
        'BI',
        {
          companyBI: [
            '企业BI',
            {
              BIhome: ['首页', { BIoverview: '零售概况', WholeStoreSales: '全店铺销售额', ChannelSales: '批销' }],
              ChampionList: [
                '冠军榜',
                {
                  BI_TheaterRanking: '业务地区排行',
                  BI_StoreRanking: '门店排行',
                  BI_ProductRanking: '商品排行',
                  BI_ShoppingGuideRanking: '店员排行',
                },
              ],
              PosBiReport: [
                '零售',
                {
                  singleStoreAnalysis: '单店分析',
                  biStoreTimeSlotReport: '时段分析',
                  seRetail: '零售销售',
                  seRetaildown: '零售线下',
                  StoreRetail: '门店月报',
                  Performancetargets: '业绩目标',
                  ProductAnalysis: '商品分析',
                  StoreEffect_humanEffect: '店效人效',
                },
              ],
              companyAnalysis: [
                '综合分析',
                {
                  BIStoreAnalysis: '门店分析',
                  BI_PhysicalStores: '实体门店',
                  BI_StoreObjectives: '门店目标',
                  BI_CommoditySalesRanking: '商品销售排行',
                },
              ],
              WholesaleBI: ['批发', { seGrossSales: '销售总览', seWholesaleSales: '批销销售' }],
              GoodsBI: ['库存', { seInventory: '库龄分析' }],
              FinanceBI: ['财务', { GrossMargin: '毛利' }],
              BIcrm: ['会员', { BImember: '会员', memberOverview: '会员总览' }],
            },
          ],
        },
      ],
      WholesaleApp: [
        '批发',
        {
          SalesOrderDocuments: '销售订单',
          SalesOrderReturn: '销售退货单',
          returnSalesInStockOrder: '销售退货入库单',
          soldShipMentOrder: '销售出货单',
          salesDeliveryOrder: '销售出库单',
          salesChangeOrder: '销售变更单',
        },
      ],
      'APP-StoreTerminal': [
        '店铺终端',
        {
          storeMaterials: [
            '道具物料',
            {
              materialReq: '物料申请单',
              storeDecorationReqOrder: '新店道具申请单',
              stPropApplicationForm: '日常陈列道具申请单',
              signForFeedback: '签收反馈单',
              repairBill: '维修单',
              ShopMat: '店铺物料',
            },
          ],
          storeApplications: [
            '开店闭店',
            {
              shopApplication: '开店申请',
              cancellingApplyPage: '闭店申请',
              customerApplication: '客户申请',
              custCancellingApplyPage: '客户解约申请',
            },
          ],
        },
      ],
      'APP-BasicData': [
        '资料',
        {
          'APP-StaffData': '职员',
          'APP-UserData': '用户资料',
          'APP-StoreData': '仓库',
          'APP-ShopData': '店铺',
          'APP-CustomData': '客户',
          'APP-GoodsData': '商品',
          quickSettings: '运营参数',
        },
      ],
    },
  ],
  [
    38,
    {
      supplyChainApp: [
        '供应链',
        {
          supplyChainPurchase: [
            '采购',
            {
              purchaseOrder: '采购订单',
              purchaseDelivery: '采购到货单',
              purchaseStockIn: '采购入库单',
              purchaseReturn: '采购退货单',
              purchaseStockOut: '采购退货出库单',
            },
          ],
          supplyChainInquiry: [
            '查询',
            {
              purchaseOrderInquiryApp: '采购订单查询',
              supplierReconciliationAndPay: '供应商对账',
              supplierInventoryInquiryReport: '供应商进销存查询',
              procurementInvSummarySheet: '采购出入库汇总表',
            },
          ],
        },
      ],
    },
  ],
  [46, { quickSettings: '运营参数' }],
  [
    60,
    {
      chain: [
        '连锁',
        {
          chainApplications: [
            '连锁申请',
            {
              ShopDecorateApplyForm: '装修申请',
              ShopDecoratePlanForm: '装修方案',
              ShopDecorateAcceptanceForm: '装修验收',
              PreOpeningShop: '预开设店铺',
              goodsProductApprove: '组织商品管理',
            },
          ],
          chainPages: [
            '连锁服务',
            { appWdz: '门店巡检', retailData: '零售看板', memberFollow: '会员跟进', dailyBrief: '经营日报' },
          ],
          chainHome: [
            '首页',
            {
              salesMan: '业务员看板',
              salesManProvinceManager: '省区经理看板',
              CoreMilkPowderFollow: '核心罐数跟进',
              coreMilkAppSalesMan: '核心罐数跟进（业务员）',
              vipDataSource: '会员数据',
              memberDataSaleMan: '会员数据（业务员）',
              classPermeability: '品类渗透',
              categoryPenetrationRateSaleMan: '品类渗透（业务员）',
              memberContributions: '会员贡献',
              payCustomerStatement: '客户对账',
              finicalServiceList: '服务清单',
              salesCustomerReconciliationSaleMan: '客户对账（业务员）',
              serviceListSaleMan: '服务清单（业务员）',
              customerShipMentData: '客户出货数据',
            },
          ],
          styleSelection: ['选款', { productDesign: '商品企划' }],
        },
      ],
    },
  ],
  [
    62,
    {
      'APP-SmartVendingMachine': [
        '智贩机',
        { roommag: ['房务', { stockPrepOrder: '备货单', replenishmentList: '补货单', returnStockOrder: '退仓单' }] },
      ],
    },
  ],
]

/** Store-affairs groups by their kind. */
const groupTypes = [
  'applyForShopTools',
  'inForShopTools',
  'outForShopTools',
  'invForShopTools',
  'allChannelsForShopTools',
]

/** Functions that the app offers as common ones, with the ids by which it recognises them. */
const fixedIds: Record<string, number> = {
  POS收银: 3682,
  调拨申请单: 3466,
  调拨出库单: 3478,
  调拨入库单: 3476,
  盘点单: 3479,
}

export function moduleTree(): Module[] {
  let lastId = 4000
  const nodes = (systemId: number, below: Below): Module[] =>
    Object.entries(below).map(([moduleCode, entry], index) => {
      const [moduleName, children] = typeof entry === 'string' ? [entry, {}] : entry
      const type = groupTypes.indexOf(moduleCode) + 1
      const page = moduleCode.replace(/App$/, '')
      return {
        id: fixedIds[moduleName] ?? ++lastId,
        moduleCode,
        moduleName,
        systemId,
        url: moduleCode,
        icon: '',
        ...(type && { type }),
        ...(systemId === 38 && typeof entry === 'string' && { router: `/pages/supplyChain/${page}/${page}List` }),
        status: true,
        seq: index + 1,
        isStart: false,
        childNodes: nodes(systemId, children),
      }
    })
  return systems.flatMap(([systemId, tree]) => nodes(systemId, tree))
}

/** The systems of the tree, in the order in which a new user finds them. */
export const systemIds = systems.map(([systemId]) => systemId)
