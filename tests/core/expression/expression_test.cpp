#include "core/expression/expression.hpp"

#include "core/dates/date.hpp"
#include "core/error_record.hpp"

#include <gtest/gtest.h>

namespace core {

namespace {

std::string evaluated(Cexp& context, std::string_view text)
{
    std::string result;
    return context.evaluate_text(text, result) ? "error: " + last_error().message : result;
}

struct Case {
    const char* text;
    std::string result;
};

void check(Cexp& context, const std::vector<Case>& cases)
{
    for (const Case& it : cases)
        EXPECT_EQ(evaluated(context, it.text), it.result) << it.text;
}

std::string repeated(std::string_view text, int times)
{
    std::string result;
    for (int i = 0; i < times; ++i)
        result += text;
    return result;
}

} // namespace

TEST(Expression, FollowsPrecedence)
{
    Cexp context;
    check(context, {
                       {"2+3*4", "14"},
                       {"2^3^2", "64"},
                       {"-2^2", "4"},
                       {"2-3-4", "-5"},
                       {"3*-2", "-6"},
                       {"(2+3)*4", "20"},
                       {"10/4", "2,5"},
                       {"10%4", "2"},
                       {"5/0", "0"},
                       {"1+2==3&&4>5||1<>1", "0"},
                       {"0,1+0,2==0,3", "1"},
                       {"1 y 0", "0"},
                       {"1 o 0", "1"},
                       {"3 max 5 + 1", "6"},
                       {"1 000 + 1,5E+3", "2.500"},
                       {"!0+1", "2"},
                       {"1;2;3", "3"},
                       {"2147483647+1", "2.147.483.648"},
                       {"(-2147483647-1)%-1", "0"},
                   });
}

TEST(Expression, MixesTextsAndNumbers)
{
    Cexp context;
    check(context, {
                       {R"("ab" + "cd")", "abcd"},
                       {R"("b" > "a")", "1"},
                       {R"("a" <> "b")", "-1"},
                       {R"("a"#"b")", "-1"},
                       {"2#3 & 2~2", "1"},
                       {R"("Á" < "b")", "1"},
                       {R"(3*"x")", "x"},
                       {R"(0*"x")", ""},
                       {R"("5"+1)", "51"},
                       {R"(9 > "1")", "0"},
                       {R"("a"-1)", "error: Operador precedido por valor no numérico"},
                       {R"("a;b")", "a;b"},
                   });
}

TEST(Expression, KeepsVariablesAndArrays)
{
    Cexp context;
    check(context, {
                       {"a=b=3", "3"},
                       {"a+b", "6"},
                       {"a+=2*3", "9"},
                       {"x{2;3}\nx=1;2;3;4;5;6\nx[1;2]", "6"},
                       {"x[0;1]=7,6", "8"},
                       {"x[0;1]+x[0;2]", "11"},
                       {"x[0;2]*=2", "6"},
                       {"x[0;2]", "6"},
                       {"x[2;0]", "error: Dimensiones fuera de límites"},
                       {"x=1;2", "error: Número de datos <> número de dimensiones (x=1;2)2<>6"},
                       {"x[1;2]", "6"},
                       {"c+1", "error: Variable no asignada (c)"},
                       {"5=a", "error: Asignación incorrecta"},
                       {"a_name_that_is_long=1\na_name_that_i", "1"},
                   });
    context.counts_from_one = true;
    context.creates_variables = false;
    check(context, {{"x[2;3]", "6"}, {"new", "error: No existe la variable (new)"}});
}

TEST(Expression, EvaluatesOnlyWhatItNeeds)
{
    Cexp context;
    check(context, {
                       {R"(if(1;5;error("no")))", "5"},
                       {R"(if(0;error("no");b=2))", "2"},
                       {R"(1 || error("no"))", "1"},
                       {R"(0 && error("no") || 1)", "1"},
                       {R"(1+error("why"))", "error: why (error(..))"},
                       {"if(1;2)", "error: Función desconocida o parámetros incorrectos IF(1;2...)"},
                   });
}

TEST(Expression, NamesWhatIsWrong)
{
    Cexp context;
    check(context, {
                       {R"("abc)", R"(error: Comillas incorrectas ("abc))"},
                       {"(1+2", "error: Paréntesis incorrectos"},
                       {"1+2)", "error: Paréntesis incorrectos"},
                       {"x[1", "error: Corchetes incorrectos"},
                       {"2*", "error: 2º Operando incorrecto (2 * )"},
                       {"*2+1", "error: 1º Operando incorrecto ( * 2)"},
                       {"a?", "error: Caracter incorrecto (a?)?"},
                       {"nothing(1;2)",
                        "error: Función desconocida o parámetros incorrectos (nothing) 2 (nothing(..))"},
                       {"()", "error: No hay datos en la pila (())"},
                   });
}

// What is too deep, too large or too wide ends in an error, not in a crash.
TEST(Expression, HasLimits)
{
    Cexp context;
    std::string deep = "error: Paréntesis incorrectos";
    EXPECT_EQ(evaluated(context, repeated("(", 50) + "7" + repeated(")", 50)), "7");
    EXPECT_EQ(evaluated(context, repeated("(", 20'000)), deep);
    EXPECT_EQ(evaluated(context, repeated("a=", 20'000) + "1"), deep);
    EXPECT_EQ(evaluated(context, repeated("-", 20'000) + "1"), "1");
    EXPECT_EQ(evaluated(context, repeated("1+", 20'000) + "1"), "20001");
    EXPECT_EQ(evaluated(context, "x{32766;32766;32766}"), "error: Dimensiones fuera de límites");
    EXPECT_EQ(evaluated(context, "itoz(1;2000000000)").substr(0, 6), "error:");
    EXPECT_EQ(evaluated(context, "ftoa(1;-2000000000)"), std::string(24, '*'));
}

TEST(Expression, AsksItsOwnerForNames)
{
    struct Rates : Cexp {
        int resolve_name(std::string_view name) override
        {
            if (name == "T")
                push_double(1000);
            double base = 0;
            if (name == "A" && evaluate_double("T*1,13", base) == 0)
                push_double(base);
            return name == "loop" ? tokenize_expression("loop") : name == "bad" ? error_text("bad rate") : 0;
        }
        int extra_function(std::string_view name, int values) override
        {
            double number = 0;
            if (name != "twice" || values != 1 || pop_double(number))
                return 1;
            push_double(2 * number);
            return 0;
        }
    } context;
    check(context, {
                       {"1+A*twice(2)", "4.521"},
                       {"x=2\nx*T", "2.000"},
                       {"T=5", "error: Asignación incorrecta"},
                       {"bad+1", "error: bad rate"},
                       {"loop", "error: Paréntesis incorrectos"},
                   });
}

TEST(Expression, CanBeStrictAndWriteNumbersOtherwise)
{
    Cexp context;
    context.notation = Cexp::Notation::point_and_comma;
    double number = 0;
    EXPECT_EQ(context.evaluate_double("max(1.5,2.25)", number), 0);
    EXPECT_EQ(number, 2.25);
    EXPECT_EQ(context.evaluate_double(R"(sqrt("4"))", number), 0);
    EXPECT_EQ(number, 2);
    context.strict = true;
    EXPECT_EQ(context.evaluate_double(R"(sqrt("4"))", number), -1);
    EXPECT_EQ(last_error().message, "MODO ESTRICTO: Tipo de dato incorrecto () (sqrt(..))");
    EXPECT_EQ(context.evaluate_double("max(1,2)", number), -1);
}

TEST(Expression, WritesATrace)
{
    Cexp context;
    std::string trace;
    context.trace = &trace;
    for (const char* text : {"x{2}", "x=1,5;2", "7", "x[1]*2", "x(1"})
        context.tokenize_expression(text);
    EXPECT_EQ(trace, "x[2] =  ......................... \"x=1,5;2\"\r\n"
                     "4,0000 .......................... \"x[1]*2\"\r\n"
                     "ERROR: Paréntesis incorrectos\r\n");
}

TEST(Expression, HasFunctions)
{
    Cexp context;
    check(context, {
                       {"round(2,345;2)", "2,35"},
                       {"round(-2,5)", "-3"},
                       {"round(2,37;-2)", "2,35"},
                       {"int(-2,5)", "-3"},
                       {"ceil(2,1)", "3"},
                       {"SIN(90)", "1"},
                       {"acos(0)", "90"},
                       {"atan2(1;1)", "45"},
                       {"div(7;0)+mod(7;0)", "0"},
                       {"fmod(7,5;2)", "1,5"},
                       {"max(3;2,5)", "3"},
                       {"min0(0;3;2)", "2"},
                       {"med0(0;4;2)", "3"},
                       {"ford(2;10;5;7)", "1"},
                       {"ford0(1;10;0;7)", "2"},
                       {"ford(4;10;5;7)", "error: Posición fuera de límites FORD(4,...) (ford(..))"},
                       {"on(1;10;20;30)", "20"},
                       {"on(0;10;20;30)", "10"},
                       {"itoz(42;5)", "00042"},
                       {"letra(round(21,5;2);1)", "VEINTIUNO CON CINCO"},
                       {"l2let(21)", "VEINTIUNA"},
                       {"chr(65)+chr(128)+chr(10)", "A€"},
                       {R"(len("año"))", "3"},
                       {R"(may("año")+may("ÑU";0))", "AÑOñu"},
                       {R"(str("abcdef";2;2))", "cd"},
                       {R"(str("abcdef";2;0))", "cdef"},
                       {R"(str("añoñef";1;-3))", "ñoñ"},
                       {R"(sus("aAa";"a";"aa"))", "aaAa"},
                       {R"(sus("aAa";"a";"aa";1))", "aaAaa"},
                       {R"(linea("a\nb";1)+linea("a\nb";2))", "b"},
                       {R"(atof("1.234,5")+e2d("0.5"))", "1.235"},
                       {R"(existe("nothing"))", "0"},
                       {R"(reg("casa nueva";"casa* y *nueva"))", "1"},
                       {"fecmas(20230131;0;1)", "20230228"},
                       {"año(20230515)", "23"},
                       {"añol(20230515)", "2023"},
                       {"fecha(0;2;2024;2)", "20240229"},
                       {R"(fec2str(20230515;"dddd"))", "Lunes"},
                       {"fec2sql(20230515)", "#2023/5/15 0:0:0#"},
                       {"fecactual()", std::to_string(date_today_cached())},
                   });
}

} // namespace core
