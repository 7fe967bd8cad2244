/** Choices: the shown text, and the value that is sent. */
const choices = (values: Record<string, string>) => Object.entries(values).map(([code, name]) => ({ code, name }))

/** The fields of the form for new members. */
export const registerConfig = {
  member_BASIC_DTOS: [
    {
      name: 'Mobile',
      title: '手机号',
      tag: 'mobile',
      required: true,
      placeholder: '请输入手机号',
      regList: [{ pattern: '^1[3-9]\\d{9}$', message: '手机号应为 11 位数字' }],
    },
    { name: 'MemberName', title: '姓名', tag: 'input', required: true, placeholder: '请输入姓名' },
    { name: 'Sex', title: '性别', tag: 'radio', placeholder: '请选择性别', options: choices({ 女: 'F', 男: 'M' }) },
    {
      name: 'BirthDate',
      title: '生日',
      tag: 'date',
      placeholder: '请选择生日',
      regListDate: [{ minDate: '1920-01-01', maxDate: '2015-12-31', message: '生日应在 1920 年至 2015 年之间' }],
    },
    { name: 'AdArea', title: '地区', tag: 'area', placeholder: '请选择地区' },
  ],
  member_DEF_DTOS: [
    {
      name: 'Interests',
      title: '感兴趣的品类',
      tag: 'checkbox',
      options: choices({ 女装: 'women', 男装: 'men', 童装: 'children', 配饰: 'more' }),
    },
    { name: 'Photo', title: '会员照片', tag: 'upload' },
    { name: 'AcceptNews', title: '接收活动短信', tag: 'switch', value: true },
  ],
}
