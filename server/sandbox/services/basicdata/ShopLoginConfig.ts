import { refuse, service } from '../../service'

/** Shops that want a phone code at each sign-in; the demo shops are not among them until a test says so. */
export default service('everybody', {
  CheckShopLogin: ({ user, world }) => ({
    allowLogin: !world.keep('strictShops', () => new Set<number>()).has(user.shopIds[0]),
    mobile: user.phoneNumber,
  }),
  SendValidate: ({ input, world }) => world.sendCode(input.phoneNum),
  ValidateCodeByKey: ({ input, world }) => world.takeCode(input.phoneNum, input.code) || refuse('验证码错误'),
})
