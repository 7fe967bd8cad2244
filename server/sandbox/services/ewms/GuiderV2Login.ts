import { profileOf, opAreas } from '../../guider/figures'
import { employeeOf, guideOf, issue, mayWork, modules, recordOf } from '../../guider/guides'
import { refuse, service } from '../../service'
import { employees } from '../../world/employees'

const authorization = 'authorization'

export default service(
  ['MPOS', 'guider'],
  {
    /** The ERP's user signs in as the guide of the same employee, and as no other. */
    AppEmployeeLogin({ input, user, world, origin, setHeader }) {
      const guide = employeeOf(world, Number(input.employeeId))
      if (!guide || guide.id !== user.employeeId || Number(input.groupId) !== world.group.groupId)
        refuse('当前用户不是导购')
      const record = recordOf(world, guide, origin)
      setHeader(authorization, issue(world, record))
      return record
    },
    /** Guides who also work for a partner say for whom they sign in. */
    Login({ input, world, origin, setHeader }) {
      const guide = employees(world).find(({ mobile, status }) => mobile === input.mobile && status)
      if (!guide || input.pwd !== passwordOf(world).get(guide.id)) refuse('手机号或密码错误')
      const accounts = [
        {
          groupId: world.group.groupId,
          ouId: world.group.ouId,
          employeeId: guide.id,
          ouName: world.group.ouName,
          employeeName: guide.employeeName,
        },
      ]
      if (guide.id === severalHats) accounts.push({ ...accounts[0], ouId: 501, ouName: '晨光服饰商行' })
      if (accounts.length > 1 && !input.sureWorker) return accounts
      const chosenAccount = input.sureWorker ?? accounts[0]
      if (
        !accounts.some(
          ({ ouId, employeeId }) =>
            ouId === Number(chosenAccount.ouId) && employeeId === Number(chosenAccount.employeeId),
        )
      )
        refuse('没有这个组织')
      setHeader(authorization, issue(world, { ...recordOf(world, guide, origin), ouId: Number(chosenAccount.ouId) }))
      return accounts.slice(0, 1)
    },
    ResetPwd({ input, world }) {
      const guide = employees(world).find(({ mobile }) => mobile === input.mobile) ?? refuse('手机号没有登记')
      if (!input.verificationCode) {
        world.sendCode(guide.mobile)
        return 'send_success'
      }
      if (!world.takeCode(guide.mobile, String(input.verificationCode))) refuse('验证码错误')
      if (!input.pwd) refuse('请输入新密码')
      passwordOf(world).set(guide.id, input.pwd)
      return 'reset_success'
    },
    GetModulesTree: (request) => (mayWork(guideOf(request)) ? modules() : []),
    GetParaByCode(request) {
      guideOf(request)
      return { paraCode: request.input.code, paraValue: '1' }
    },
    GetOpAreas: opAreas,
    GetShops(request) {
      const { shopIds } = guideOf(request)
      return request.world.shops
        .filter(({ id }) => shopIds.includes(id))
        .map((shop) => ({ shopId: shop.id, shopId_ShopName: shop.shopName, shopId_ShopCode: shop.shopCode }))
    },
    GuiderInfo(request) {
      const { id, employeeName, employeeCode, mobile } = guideOf(request)
      return {
        nickName: employeeName,
        employeeCode,
        wxMobile: mobile,
        wxAvatar: '',
        logo: '',
        qrcodeUrl: `${request.origin}/mall/guides/${id}.png`,
        remark: profileOf(request.world, id).remark,
      }
    },
    UpdateInfo(request) {
      profileOf(request.world, guideOf(request).id).remark = String(request.input.remark ?? '')
      return true
    },
    GuiderMomentInfo: (request) => ({ nickName: guideOf(request).employeeName, wxAvatar: '', logo: '' }),
  },
  { openMethods: ['Login', 'ResetPwd', 'GetModulesTree', 'GetParaByCode'] },
)

/** 林晓 sells for two organisations. */
const severalHats = 1011
const passwordOf = (world: Parameters<typeof employees>[0]) =>
  world.keep('guidePasswords', () => new Map(employees(world).map(({ id }) => [id, 'demo1234'])))
