import type { World } from '../world'
import { goods } from '../world/goods'

const field = (templateTypeCode: string, templateName: string) => ({ templateTypeCode, templateName })

/** The design of the shops' receipts, for all printers but the print service on a PC. */
const receipt = (templateSize: string) => ({
  templateSize,
  basShiftPrintTemplateDtlDto: [
    { printItemId: 1, itemValue: 'HEA001', childNodes: [field('shopName', '店铺')] },
    {
      printItemId: 2,
      childNodes: [
        field('billCode', '单号'),
        field('billDate', '时间'),
        field('counterName', '收银台'),
        field('employeeName', '营业员'),
        field('smallTicketNoEcode', '小票号'),
      ],
    },
    { printItemId: 6, itemValue: 'PI001' },
    { printItemId: 7, childNodes: [field('qty', '合计')] },
    { printItemId: 8, childNodes: [{ templateCode: 'PD001' }, { templateCode: 'PD002' }] },
    { printItemId: 9, itemValue: '谢谢惠顾，七天内凭小票退换' },
    { printItemId: 13, itemValue: JSON.stringify({ QRCode_checkBox: true, QRCode_text: '扫码查看电子小票' }) },
  ],
})

/** The receipts by id. Printers with a narrow roll get the first one. */
export const receiptDesigns: Record<number, ReturnType<typeof receipt>> = {
  81: receipt('58mm'),
  82: receipt('80mm'),
  83: receipt('110mm'),
}
const narrow = [2, 3, 5]
export const usualDesign = (printerType: unknown) => (narrow.includes(Number(printerType)) ? 81 : 82)

export const receiptTemplates = (printerType: unknown) =>
  [
    ['销售小票', 81],
    ['销售小票（宽）', 82],
    ['销售小票（特宽）', 83],
  ].map(([templateName, id]) => ({
    id,
    templateName,
    templateSize: receiptDesigns[id as number].templateSize,
    isDefault: id === usualDesign(printerType),
  }))

/** The goods that the bar makes; the kitchen makes the others. */
export const drinks = (world: Pick<World, 'keep'>) => [
  ...new Set(
    goods(world)
      .skus.filter((sku) => sku.categoryName === '饮品')
      .map((sku) => sku.productId),
  ),
]

const label = (printItemId: number, boldValue = '') => ({
  printItemId,
  itemValue: JSON.stringify({ itemValue: true, boldValue }),
})

/** What a counter prints beside receipts. */
export const counterPrintItems = (world: Pick<World, 'keep'>, counterId: number) =>
  world.keep(
    `counterPrintItems${counterId}`,
    () =>
      [
        {
          id: counterId * 10 + 1,
          templateType: 1,
          printScene: '后厨小票',
          appPrintType: 8,
          appPrintPort: '192.168.1.61',
          appTemplateId: 91,
          appTemplateName: '后厨小票',
          printCount: 1,
          isSettlementPrint: true,
          applyAllProduct: false,
          productIds: drinks(world),
          templateSize: '58mm',
          basShiftPrintTemplateDtlDto: [
            { printItemId: 1, itemValue: '水吧' },
            { printItemId: 3, itemValue: JSON.stringify(['ORD005', 'ORD001', 'ORD002', 'ORD007']) },
            { printItemId: 4 },
          ],
        },
        {
          id: counterId * 10 + 2,
          templateType: 0,
          printScene: '杯贴',
          appPrintType: 11,
          appPrintPort: '192.168.1.70',
          appTemplateId: 92,
          appTemplateName: '杯贴',
          printCount: 1,
          isSettlementPrint: true,
          applyAllProduct: false,
          productIds: drinks(world),
          templateSize: '40*30',
          basShiftPrintTemplateDtlDto: [label(2), label(3), label(4), label(5), label(6)],
        },
        {
          id: counterId * 10 + 3,
          templateType: 2,
          printScene: '点餐小票',
          appPrintType: 8,
          appPrintPort: '192.168.1.60',
          appTemplateId: 82,
          appTemplateName: '销售小票（宽）',
          printCount: 1,
          ...receipt('80mm'),
        },
        {
          id: counterId * 10 + 4,
          templateType: 20,
          printScene: '收银清单',
          appPrintType: 8,
          appPrintPort: '192.168.1.60',
          appTemplateId: 93,
          appTemplateName: '收银清单',
          printCount: 1,
          ...takings(),
        },
      ] as Record<string, unknown>[],
  )

function takings() {
  const columns = (...fields: [string, string][]) => ({ value: fields.map(([name, value]) => ({ name, value })) })
  return {
    templateSize: '80mm',
    basShiftPrintTemplateDtlDto: [
      { printItemId: 1, itemValue: 'TOTAIL001?收银清单' },
      { printItemId: 2, itemValue: 'true' },
      {
        printItemId: 3,
        itemJson: JSON.stringify({
          firstLine: columns(['商品', 'productName']),
          secondLine: columns(['数量', 'qty'], ['金额', 'payamount']),
        }),
      },
      { printItemId: 7, itemValue: 'TOTAIL0011' },
      { printItemId: 7, itemValue: 'TOTAIL0012' },
      { printItemId: 4, itemValue: JSON.stringify(['TOTAIL004', 'TOTAIL005']) },
      { printItemId: 7, itemValue: 'TOTAIL0013' },
    ],
  }
}
