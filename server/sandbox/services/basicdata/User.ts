import { refuse, service } from '../../service'

export default service(
  {
    LoginSendValidate({ input, world }) {
      if (!world.accounts.some((account) => account.phoneNumber === input.phoneNum)) refuse('手机号未注册')
      world.sendCode(input.phoneNum)
    },
    RecordClientId: () => null,
    GetUserListWithMemberCenterId: ({ input, world }) =>
      world.accounts.filter(({ userCode, userName }) => `${userCode} ${userName}`.includes(String(input.info ?? ''))).map(({ userCode, userName }) => ({ userCode, displayName: userName })),
    UpdateGravatar({ input, user }) {
      user.gravatar = input.gravatar
    },
  },
  { open: ['LoginSendValidate'] },
)
