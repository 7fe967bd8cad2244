import { qrPicture } from '../../printService/codes/qrPicture'
import { printPort } from '../../printService/port'
import { refuse, service, type Fields } from '../../service'
import type { World } from '../../world'
import { receiptDesigns, receiptTemplates, usualDesign } from '../../till/papers'
import { accounts } from '../../world/people'
import { receiptText } from '../../world/printTemplates'

/** Each user's print settings. At first the demo's users use the sandbox's print service, and others have none. */
const configs = (world: World) => world.keep('printConfigs', () => new Map<number, Fields>())

const demoUsers = new Set(accounts().map(({ userId }) => userId))
const defaultConfig = (origin: string, id: number) => ({
  id,
  groupId: 1,
  ouId: 0,
  shopId: 0,
  counterId: 0,
  employeeId: 0,
  printTypeId: 2,
  printerType: 4,
  posIp: `${new URL(origin).hostname}:${printPort()}`,
  printerCode: '',
  printerName: '',
  ticketTemplateId: 81,
  ticketTemplateName: '销售小票',
  ticketPrintingNumber: 1,
  printTicketEnabled: true,
  // Promotions are applied automatically.
  isAutoAct: true,
})

export default service('everybody', {
  getInfo({ user, world, origin }) {
    const configsByUser = configs(world)
    if (!configsByUser.has(user.userId) && demoUsers.has(user.userId))
      configsByUser.set(user.userId, defaultConfig(origin, configsByUser.size + 1))
    const items = [configsByUser.get(user.userId) ?? []].flat()
    return { totalCount: items.length, items }
  },
  GetPosSaleOpenPara: () => ({
    isOpenBuylimitProject: false,
    isOpenPositivePriceSaleProject: false,
    isOpenPriceBargainProject: false,
    isSoldout: true,
  }),
  GetTemplateList: ({ input }) => receiptTemplates(input.mobileTemplateType),
  /** The receipt's design: a script for the print service on a PC, parts for all other printers. */
  GetPrintTemplateInfo({ input }) {
    const id = receiptDesigns[input.ticketTemplateId] ? input.ticketTemplateId : usualDesign(input.mobileTemplateType)
    return { printingNumber: 1, mobilePrintTemplateDto: receiptDesigns[id], pcTemplateContext: receiptText() }
  },
  GetQrCode: ({ input }) => qrPicture(String(input.str)) ?? refuse('内容过长'),
  GetMemberServerConfig: ({ origin }) => ({ reuestUrl: `${origin}/memberSystem/pos`, MembershipSystem: 1 }),
  Creates({ body, user, world }) {
    const sentConfig = body as Fields
    const storedConfig = configs(world).get(user.userId)
    if (sentConfig.type === 1 && sentConfig.id !== storedConfig?.id) refuse('打印设置不存在')
    // A save doesn't say whether promotions are applied automatically, and then the record doesn't either.
    configs(world).set(user.userId, { ...sentConfig, id: sentConfig.id || configs(world).size + 1 })
    return true
  },
})
