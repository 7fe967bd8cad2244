import { refuse, service } from '../../service'

interface Article {
  id: number
  classification: string
  title: string
  releaseTime?: string
  content: string
}

const articles: Article[] = [
  {
    id: 1,
    classification: '登录与门店',
    title: '如何登录',
    releaseTime: '2026-11-02T01:30:00Z',
    content: `
      <p>可以用账号和密码登录，也可以用手机验证码登录。</p>
      <ol>
        <li>账号的写法是 <b>姓名代号@集团编码</b>，例如 <b>li@demo.com</b>。只输入手机号时，请先点上方的“集团编码”填写一次。</li>
        <li>勾选“七天内自动登录”后，七天内再次打开不用输入密码。多人共用一台设备时请不要勾选。</li>
        <li>第一次登录前需要阅读并同意《用户协议》和《隐私策略》。</li>
      </ol>
      <h3>登录不上怎么办</h3>
      <table>
        <tr><th>提示</th><th>处理办法</th></tr>
        <tr><td>请输入正确的账号</td><td>检查 @ 后面的集团编码</td></tr>
        <tr><td>用户名或密码错误</td><td>改用验证码登录，或请管理员重置密码</td></tr>
        <tr><td>网络连接异常！</td><td>检查无线网络后重试</td></tr>
      </table>`,
  },
  {
    id: 2,
    classification: '登录与门店',
    title: '如何切换门店',
    releaseTime: '2026-11-02T01:40:00Z',
    content: `
      <p>首页顶部显示当前门店。点“切换”，从列表中选择要去的门店即可。</p>
      <p>切换之后新开的单据、库存和报表都按新门店计算。<b>切换前请先保存正在录入的单据。</b></p>
      <p>列表里没有要找的门店，说明账号没有这家门店的权限，请联系管理员。</p>`,
  },
  {
    id: 3,
    classification: '扫码',
    title: '扫码录入商品',
    releaseTime: '2026-11-10T02:00:00Z',
    content: `
      <p>在单据里点“扫描”进入扫码页，然后任选一种方式：</p>
      <ul>
        <li><b>手持终端或扫码枪</b>：直接按扫描键，不用点输入框。</li>
        <li><b>手机</b>：点“相机”，把条码放进取景框。</li>
        <li><b>条码破损</b>：在输入框里手工输入条码后确认。</li>
      </ul>
      <p>每扫一次数量加一，并有提示音。扫多了，打开“反扫描”再扫一次，数量减一。</p>
      <p>全部扫完后点“确定”，商品才会带回单据。</p>`,
  },
  {
    id: 4,
    classification: '扫码',
    title: '扫码没有反应',
    content: `
      <ol>
        <li>先看屏幕上是否有未关闭的提示框，关闭后再扫。</li>
        <li>扫码枪需要设置为“扫描后加回车”。</li>
        <li>相机打不开时，请在系统设置里允许本应用使用相机。</li>
      </ol>`,
  },
  {
    id: 5,
    classification: '离线使用',
    title: '没有网络时盘点',
    releaseTime: '2026-12-01T06:00:00Z',
    content: `
      <p>仓库信号不好时，可以先下载资料，再离线盘点。</p>
      <ol>
        <li>有网络时打开“数据同步”，选择仓库，勾选商品资料等需要的内容并开始下载。</li>
        <li>下载完成后即可断网盘点，扫描的数量保存在这台设备上。</li>
        <li>回到有网络的地方，打开盘点单并提交。</li>
      </ol>
      <p><b>提交之前请不要清除浏览器数据或卸载应用</b>，否则未提交的数量会丢失。</p>`,
  },
]

export default service('everybody', {
  GetAppHelpList() {
    const groups = new Map<string, Omit<Article, 'content' | 'releaseTime'>[]>()
    for (const { id, title, classification } of articles) {
      groups.set(classification, [...(groups.get(classification) ?? []), { id, title, classification }])
    }
    return [...groups.values()]
  },
  Get: ({ input }) => articles.find((article) => article.id === Number(input.id)) ?? refuse('文章不存在'),
})
