/** The links of the personal centre. An entry is shown once its page exists. */
export const entries = [
  { page: '/pages/Buyer/wholesaleAccount/wholesaleAccount', key: 'wholesaleAccounts', text: '我的批发账户' },
  { page: '/pages/Buyer/qrUserInfo/qrUserInfo', key: 'businessCard', text: '导购名片' },
  { page: '/pages/Buyer/modifyPass/modifyPass', key: 'changePassword', text: '修改密码' },
  { page: '/pages/Buyer/languageEdit/languageEdit', key: 'LanguageKeyL', text: '多语言' },
  { page: '/pages/index/help/help', key: 'helpCenter', text: '帮助中心' },
  { page: '/pages/Buyer/about/about', key: 'AboutApp', text: '关于' },
]
