/** Those who can sign in; the mobile numbers run from 13800000001 on. */
export const accounts = [
  {
    nickName: '阿狸不熬夜',
    sex: 0,
    city: '杭州',
    sign: '今晚一定十二点前睡。\n攻略合集：https://www.kivo.example/s/1001',
  },
  { nickName: '木木打野', sex: 1, city: '成都', sign: '野区是我家，反野靠大家' },
  { nickName: '七海Nana', sex: 0, city: '上海', sign: '约稿请私信，周末回复' },
  { nickName: '老K', sex: 1, city: '广州', sign: '下班再战' },
  { nickName: '柚子汽水', sex: 0, city: '武汉', sign: '🍊 + 🥤 = 快乐' },
]

export const friends = [
  '晚风',
  '铁锅炖自己',
  '小满',
  '星野',
  '大橘为重',
  '一只海獭',
  'Momo酱',
  '深海鱼',
  '可乐加冰',
  '半糖',
  '风间',
  '夜莺',
  '阿伟',
  '鲸落',
  '南瓜派',
  '白桃乌龙',
  '机长',
  '糯米团',
  '沉默的羊',
  '布丁',
  '北极光',
  '咕咕鸽子王',
  '雨天不打伞',
  '橙子皮',
]

export const bot = '小Ki助手'

export const games = ['云隙之城', '星屿物语', '峡谷远征', '环形赛道', '深空矿工']
