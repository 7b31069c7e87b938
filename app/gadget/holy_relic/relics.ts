/** What an artifact is worth: its set and its main attribute must suit the same characters. */
const EVERYONE = '全部'
const NOBODY = '无'

/** Name, whom it suits, and what it is for. */
const SETS = `
战狂|迪卢克 雷泽 丽莎 菲谢尔 可莉 凝光 刻晴|提高暴击，适合自己打伤害的主力。容易凑齐，可以用到更好的套装成形为止。
教官|无|为全队提高元素精通，对单个角色帮助有限。没有专门适合它的角色，前期缺散件时可以顶上。
流放者|行秋 重云|加快元素爆发的充能，适合靠爆发出力的副手。放完技能就换人的队伍用起来很顺手。
行者之心|全部|提高攻击力，谁都用得上。刚开始收集圣遗物时，先凑两件就有明显帮助。
角斗士的终幕礼|琴 北斗 香菱 重云 凝光|两件套提高攻击力，几乎不会浪费。凑满四件更适合以普通攻击为主的近战角色，其他角色取两件混搭即可。
武人|雷泽|提高普通攻击和重击的伤害，适合一直站在场上挥剑的角色。过渡期很好用，不必强化到满级。
勇士之心|全部|提高攻击力，面对血量较多的敌人时更有优势。谁都能穿，适合开荒阶段过渡。
守护之心|诺艾尔|提高防御力，只对靠防御力出力的角色有用。其他角色穿上它，伤害几乎不会增加。
奇迹|无|提高各种元素抗性，能少受一些伤害，但不会让队伍变强。除非某个敌人实在打不过，否则不必留意。
赌徒|无|提高元素战技的伤害，击败敌人后还有机会再放一次。效果看运气，没有哪个角色非它不可。
学士|温迪 莫娜 菲谢尔|加快充能，并把能量分给用弓和法器的队友。适合留在后台、随时准备放爆发的辅助。
平息鸣雷的尊者|雷泽 菲谢尔 刻晴|对带着雷元素的敌人伤害更高，适合雷系主力。队里要有人能稳定地给敌人挂上雷元素。
渡过烈火的贤人|班尼特 安柏|对带着火元素的敌人伤害更高，适合火系角色。敌人身上没有火时它不起作用，配队要先想好。
被怜爱的少女|七七 芭芭拉|辅助携带，奶量提升十分可观。
翠绿之影|琴 温迪 砂糖|风系角色的首选，提高风元素伤害和扩散伤害。凑满四件还会降低敌人的元素抗性，全队都能受益。
流浪大地的乐团|莫娜|提高元素精通，凑满四件后法器和弓的重击更强。适合常用重击、又看重元素反应的角色。
如雷的盛怒|刻晴 菲谢尔 丽莎|提高雷元素伤害，触发雷系反应还能缩短元素战技的冷却。适合技能放得勤的雷系角色。
炽烈的炎之魔女|迪卢克 香菱|火系主力的首选，提高火元素伤害，也让蒸发和融化更痛。值得花时间慢慢凑出好的副属性。
昔日宗室之仪|莫娜 菲谢尔 丽莎 香菱 班尼特 行秋 重云 安柏 凯亚|提高元素爆发的伤害，凑满四件后放爆发能为全队加攻击力。每支队伍有一个人带满四件就够了，其他人取两件混搭。
染血的骑士道|北斗 香菱|提高物理伤害，击败敌人后重击更强。适合用普通攻击清理成群小怪的近战角色。
祭火之人|无|缩短身上着火的时间，只在特定的地方有用。
祭水之人|无|缩短身上潮湿的时间，只在特定的地方有用。
祭雷之人|无|缩短身上带雷的时间，只在特定的地方有用。
祭冰之人|无|缩短身上带冰的时间，在寒冷的地方能少吃些苦头。
逆飞的流星|诺艾尔|让护盾更结实，有护盾时普通攻击和重击更强。适合自己开盾、自己输出的角色。
悠古的磐岩|凝光 诺艾尔|提高岩元素伤害，拾取结晶后全队对应的元素伤害也会提高。适合岩系角色，凑两件就很划算。`

export const holyRelicNames = SETS.trim()
  .split('\n')
  .map((row, place) => {
    const [name = '', role = '', analysis = ''] = row.split('|')
    return { type: 1 + place, name, role, analysis }
  })

const STRIKERS = '迪卢克 雷泽 丽莎 菲谢尔 可莉 凝光 刻晴'
const attribute = (name: string, role: string) => ({ name, value: '', role })

const ELEMENT_FAMILIAR = attribute('元素精通', '迪卢克 班尼特 重云 行秋')
const ELEMENT_CHARGE_EFFICIENCY = attribute('元素充能效率', '温迪 砂糖 行秋 重云')
const DAMAGE_PERCENT = attribute('攻击力', STRIKERS)
const LIFE_PERCENT = attribute('生命值', '芭芭拉')
const DEFENSE_PERCENT = attribute('防御力', '诺艾尔')
const WIND = attribute('风元素伤害加成', '琴 温迪 砂糖')
const FIRE = attribute('火元素伤害加成', '迪卢克 香菱 班尼特 安柏')
const RAY = attribute('雷元素伤害加成', '刻晴 菲谢尔 丽莎 北斗 雷泽')
const WATER = attribute('水元素伤害加成', '莫娜 行秋 七七 芭芭拉')
const ICE = attribute('冰元素伤害加成', '重云 凯亚')
const ROCK = attribute('岩元素伤害加成', '凝光 诺艾尔')
const PHYSICAL = attribute('物理伤害加成', '雷泽')
const CRIT_PERCENT = attribute('暴击率', STRIKERS)
const CRIT_DAMAGE = attribute('暴击伤害', STRIKERS)
const TREATMENT = attribute('治疗加成', '芭芭拉')

const BASIC = [DAMAGE_PERCENT, LIFE_PERCENT, DEFENSE_PERCENT]
const ELEMENTS = [WIND, FIRE, RAY, WATER, ICE, ROCK]

/** Flower and feather have only one main attribute each, which tells nothing. */
export const holyRelicPositions = [
  { type: 3, name: '时之沙', attribute: [ELEMENT_FAMILIAR, ELEMENT_CHARGE_EFFICIENCY, ...BASIC] },
  { type: 4, name: '空之杯', attribute: [...BASIC, ...ELEMENTS, PHYSICAL] },
  { type: 5, name: '理之冠', attribute: [...BASIC, CRIT_PERCENT, CRIT_DAMAGE, TREATMENT] },
]

export const evalMap = [
  '不建议培养',
  '只有主属性符合下列角色，但套装不适合，仅作为散件过渡使用',
  '套装与主属性均符合下列角色，可以培养',
]

const namesOf = (role: string) => role.split(' ').filter(Boolean)

/** A verdict, by its place in `evalMap`, and the characters whom the piece suits. */
export function computedRecommend(attributeRole: string, setRole: string): { list: string[]; type: number } {
  const suited = namesOf(attributeRole)
  if (setRole === EVERYONE) return { list: suited, type: 2 }
  const both = setRole === NOBODY ? [] : namesOf(setRole).filter((name) => suited.includes(name))
  if (both.length > 0) return { list: both, type: 2 }
  return { list: suited, type: suited.length > 0 ? 1 : 0 }
}
