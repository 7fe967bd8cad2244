/** Example pictures for the photos of a renovation, by the names that the app uses. */
const names = [
  '装修前店铺照片',
  '店铺平面布局图',
  '店铺效果图',
  '店铺施工图',
  '店铺施工照片',
  '定制材料照片',
  '外面立招牌',
  '外立面招牌',
  '店内收银台背景墙',
  '食品区',
  '用品洗护区',
  '纸品区',
  '棉品区',
  '游泳区',
  '小儿推拿区',
]
export const examples = names.map((pictureName) => ({ pictureName, pictureUrl: `renovation/${pictureName}.svg` }))

/** A drawn shop front with the name on its sign. */
export function drawnExample(path: string) {
  const name = /^renovation\/(.+)\.svg$/.exec(path)?.[1]
  if (!name || !names.includes(name)) return undefined
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 100">
  <path fill="#e6eaf1" d="M0 0h160v100H0z"/>
  <path fill="#8ea6bd" d="M20 18h120v18H20z"/>
  <path fill="#fff" stroke="#8b9099" d="M26 36h108v52H26z"/>
  <path fill="#cfd9e6" d="M34 44h38v32H34zM88 44h38v44H88z"/>
  <text x="80" y="31" font-size="10" text-anchor="middle" fill="#fff">${name}</text>
</svg>`
}
